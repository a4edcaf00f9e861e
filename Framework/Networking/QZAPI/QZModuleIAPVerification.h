#pragma once

#include "Framework/Networking/QZAPI/QZModule.h"

// Prices and purchases: the online service starts an order with the platform, the player authorises it there, and the
// service finishes it.
class QZModuleIAPVerification : public QZModule
{
public:
    using IapsHandler = Handler<QZResponsePaymentSteamIaps>;
    using StartHandler = Handler<QZResponsePaymentSteamStart>;
    using EndHandler = Handler<QZResponsePaymentSteamEnd>;

    int32_t RequestSteamIaps(const QZRequestPaymentSteamIaps& request, IapsHandler handler)
    {
        return SendRequest({"/payment/steam/iaps"}, QZJSON::ToString(request), std::move(handler));
    }
    int32_t StartSteamPayment(const QZRequestPaymentSteamStart& request, StartHandler handler)
    {
        return SendRequest({"/payment/steam/start"}, QZJSON::ToString(request), std::move(handler));
    }
    int32_t EndSteamPayment(const QZRequestPaymentSteamEnd& request, EndHandler handler)
    {
        return SendRequest({"/payment/steam/end"}, QZJSON::ToString(request), std::move(handler));
    }
};
