#!/bin/bash
# sound.sh RECIPE WAV: renders a sound of Art/sounds/ at the sound device's rate. The build calls it.
#
# An effect (.sox): each line is a layer, made from silence by the effects of sox that it names; the line "mix" tells
# what happens to their sum. A tune (.abc) is text too, one letter a note, and is played by a synthesiser.
set -euo pipefail
recipe=$1 wav=$2
rate=48000

render_effect()
{
    local word rest layers=() mix=()
    while read -r word rest; do
        case $word in
        '' | '#'*) ;;
        mix) read -ra mix <<<"$rest" ;;
        *) layers+=("|sox -D -r $rate -n -p $word $rest") ;;
        esac
    done <"$recipe"
    [ ${#layers[@]} = 1 ] || layers=(-m "${layers[@]}")
    sox -D "${layers[@]}" -b 16 "$wav" "${mix[@]}"
}

render_tune()
{
    folder=$(mktemp -d)
    trap 'rm -rf "$folder"' EXIT
    abc2midi "$recipe" -o "$folder/tune.mid" >"$folder/log"
    if grep -E 'Error|Warning' "$folder/log"; then # it returns 0 all the same
        return 1
    fi
    # The tune ends with its last bar, and what rings on is heard when it starts again. Of two rounds the second is
    # kept, since the filters have then heard the end before the start. The game rests for some milliseconds between two
    # rounds: the fades keep that from clicking.
    samples=$(mftext "$folder/tune.mid" | awk -F '[=, ]+' -v rate=$rate '
        /Tempo/ { quarter = $NF / 1000000 }
        /end of track/ { end = $2 }
        END { printf "%ds", end / 480 * quarter * rate }')
    fluidsynth -q -n -i -f /dev/null -r $rate -g 0.6 -o synth.reverb.room-size=0.5 -F "$folder/tune.wav" \
        /usr/share/sounds/sf3/MuseScore_General_Lite.sf3 "$folder/tune.mid"
    sox -D "$folder/tune.wav" "$folder/ring.wav" trim "$samples"
    sox -D -m -v 1 "$folder/tune.wav" -v 1 "$folder/ring.wav" "$folder/round.wav" trim 0 "$samples"
    sox -D "$folder/round.wav" "$folder/round.wav" "$wav" treble 3 compand 0.003,0.2 6:-60,-60,-24,-24,-4,-14 3 \
        trim "$samples" "$samples" fade t 0.003 "$samples" 0.005
}

case $recipe in
*.abc) render_tune ;;
*) render_effect ;;
esac
