/*
 * Asks for the time with an empty JSON object as data, at one of two targets picked by a flag that
 * all instances share, and passes on just the number.
 */
#include "Framework/Networking/QZAPI/QZModuleUtility.h"

namespace
{

bool s_useFastTime = true;

} // namespace

void QZModuleUtility::SetFastTime(bool fast)
{
    s_useFastTime = fast;
}

int32_t QZModuleUtility::RequestTime(std::function<void(const QZError*, uint64_t)> handler)
{
    const QZRequestTarget target = s_useFastTime ? GetQZTimeServiceTarget() : QZRequestTarget{"/utility/time"};
    return SendRequest<QZResponseUtilityTime>(
        target, "{}",
        [handler = std::move(handler)](const QZError* error, const QZResponseUtilityTime& answer)
        {
            // An answer that could not be read gives the time 0.
            if (handler)
                handler(error, answer.date.time);
        });
}
