import type { Booking } from '../../src/app/backend/bookings/booking';
import type * as orders from '../../src/app/backend/bookings/booking-requests';
import type * as carts from '../../src/app/backend/bookings/shopping-cart';
import type * as ownCar from '../../src/app/backend/contracts/tandro.service';
import type { ConnectionChoice } from '../../src/app/backend/journeys/app-usage.service';
import type { Journey } from '../../src/app/backend/journeys/journey';
import type { LocationDTO } from '../../src/app/backend/journeys/location-dto';
import type { OnDemandRideRequest } from '../../src/app/backend/on-demand/on-demand';
import type { FeedbackMessage } from '../../src/app/backend/operator/feedback.service';
import type { PaymentReservation } from '../../src/app/backend/payment/payment-reservation';
import type { Favorite } from '../../src/app/backend/places/favorite';
import type * as places from '../../src/app/backend/places/place-information';
import type { PartnerNumberRequest } from '../../src/app/backend/profile/nextbike-partner.service';
import type * as phones from '../../src/app/backend/profile/sms-verification.service';
import type * as profiles from '../../src/app/backend/profile/user-profile';
import type { PushSubscriptionRequest } from '../../src/app/backend/push/push.service';
import type { RegistrationRequest } from '../../src/app/backend/registration/registration-request';
import type { LoginData } from '../../src/app/backend/session/app-session';
import type * as taxi from '../../src/app/backend/taxi/taxi';
import type * as tickets from '../../src/app/backend/tickets/ticket-type';
import type { MobilityTrackingSettings } from '../../src/app/backend/tracking/mobility-tracking.service';
import type { UserLocation } from '../../src/app/backend/vehicles/free-floating-rental.service';
import type { FreeFloatingVehicle } from '../../src/app/backend/vehicles/free-floating-vehicle';
import type { FrontendLogReport } from '../../src/app/core/log/report-queue.service';
import { fields } from './fields.ts';

/** A field that a later version of the platform may add to its records. */
interface Later {
  readonly addedLater?: unknown;
}

/**
 * The records in the requests below, by their capitalised names. "startLocation:Location" is a field with such a
 * record or a list of them. A single name stands for all fields of its record.
 */
export const RECORDS: Readonly<Record<string, string>> = {
  // Built by the app
  CardCheck: fields<orders.CardCheck>()(
    'bookingId payment3dSecureState payment3dSecureSuccessUrl payment3dSecureFailureUrl',
  ),
  Period: fields<places.AvailabilityRequest>()(
    'placeId startTime endTime startLocalDateTime endLocalDateTime',
  ),
  SharingBooking: fields<orders.SharingBookingRequest>()(
    'vehicleId vehicleName mobilityType provider fromPlace cardPin plannedDistance startTime endTime',
    'startLocalDateTime endLocalDateTime bookingId payment3dSecureState payment3dSecureSuccessUrl',
    'payment3dSecureFailureUrl',
  ),
  TaxiChoice: fields<taxi.TaxiProperties>()(
    'taxitypes:TaxiProperty orderOptions:TaxiProperty multiselect',
  ),
  TaxiRide: fields<taxi.TaxiRouteEstimationRequest | taxi.TaxiPreviewRequest>()(
    'startLocation:Location endLocation:Location orderTime orderLocalDateTime taxiProperties:TaxiChoice',
    'taxiTypes:TaxiProperty orderOptions:TaxiProperty',
  ),
  TicketRide: fields<tickets.TicketRide>()(
    'startArea destinationArea stopId stopName departureLocalDateTime relationNumber pricelevel tariffAreas',
  ),
  UserLocation: fields<UserLocation>()('lat lon'),

  // Returned as the platform has sent them, with all fields
  Booking: fields<Booking & Later>()(
    'id bookingNumber status mobilityType provider bookingResource bookingResourceId fromPlace toPlace',
    'beginLocalDateTime endLocalDateTime beginDateTime originalEndLocalDateTime cancellationDateTime',
    'totalCharge costAssignment billingBatchRunId customer user usedMinutes usedKilometers vehicleLocked',
    'vehicleWithCloseableLock bluetoothToken electricVehicle plannedDistance predictedRange rangeWarning',
    'confirmationDetails childrenBookings relatedJourneyInfo taxiProperties taxiRouteEstimation',
    'authorizationPageUrl couponAmount addedLater',
  ),
  CartItem: fields<carts.ShoppingCartItem & Later>()(
    'type price amount fareCode startPlace endPlace startTime couponCode requiredTicketName numberOfPerson',
    'numberOfWheelchair numberOfBabyStroller vantroSpotPlaceName addedLater',
  ),
  Contact: fields<NonNullable<profiles.UserProfile['contactDetailDTO']> & Later>()(
    'mobilePhone addedLater',
  ),
  Journey: fields<Journey & Later & { vantroNumOfPerson: number }>()(
    'uuid startPlace targetPlace departureTime arrivalTime departureLocalDateTime distanceInM segments',
    'modalTypes price approximatePrice co2EmissionInGrams bookable bookingMethod cancelled ticketTypeId',
    'lengthOfStayMinutes stationReturnTime availableTickets vantroNumOfPerson addedLater',
  ),
  Location: fields<LocationDTO & Later>()(
    'id name city district indicator lat lon type street number postCode country countryCode sourceSystemId addedLater',
  ),
  Profile: fields<profiles.UserProfile & Later>()(
    'title firstname lastname username birthdate birthDateChangeAllowed street houseNumber zip city',
    'countryCode contactDetailDTO:Contact carsharingAllowed onlineCarLicenseCheckRequired identityVerified',
    'onlineIDCheckRequired mailNotificationsEnabled canUseTarvi ratingSent matomoEnabled motionTagEnabled',
    'idToken addedLater',
  ),
  Slot: fields<ownCar.TandroSharingSlotDTO & Later>()(
    'id startDateTime endDateTime invoiceItemId scheduleId addedLater',
  ),
  TaxiEstimation: fields<taxi.TaxiRouteEstimation & Later>()(
    'durationInMinutes price lengthInKm completedStartLocation:Location completedEndLocation:Location',
    'journeyIndividualSegment addedLater',
  ),
  TaxiProperty: fields<taxi.TaxiProperty & Later>()('id name description addedLater'),
  Vehicle: fields<Omit<FreeFloatingVehicle, 'isSummary'> & Later>()(
    'id name type providerName latitude longitude battery range fuelLevel updated bookable useDeepLink',
    'androidDeepLink iosDeepLink sourceSystemType vehicleColor vehicleSize vehicleImageURL station damages',
    'fuelCardPin seats doors licensePlate pricing hasFullLock routeInformation addedLater',
  ),
};

export interface RequestDescription {
  /** The names of the parameters. */
  readonly query?: string;
  /** The fields of the body. Without this it is empty or `{}`. */
  readonly body?: string;
  /** Describes a body that isn't a record. */
  readonly content?: string;
}

const JOURNEY_SEARCH =
  'startLocationId startLocationName startLocationCity startLocationSourceSystemId startLocationPosition ' +
  'endLocationId endLocationName endLocationCity endLocationSourceSystemId endLocationPosition ' +
  'departureLocalDateTime arrivalLocalDateTime vantroNumOfPerson vantroWheelchair vantroBabyStroller ' +
  'minTimeChanges maxNumChanges walkingSpeed maxWalkingDurationInMin bikingSpeed maxBikingDurationInMin ' +
  'barrierfree noSolidStairs noEscalators noElevators wheelchair modaltypes lengthOfStay requestUUID ' +
  'requestSource dailyDeviceUserId';
const PAYMENT_RESERVATION = fields<PaymentReservation>()(
  'numAdults numChildren numBikes numAnimals payment3dSecureSuccessUrl payment3dSecureFailureUrl count',
);
const VEHICLE_RESERVATION =
  'vehicleId vehicleName providerName userLocation:UserLocation vehicleLocation bookingDTO:Booking station';
const RENTAL_CHANGE = 'booking:Booking userEndLocation:UserLocation';

/**
 * All requests that the platform knows, with their paths below /corvane/rest/. It rejects any other parameter or
 * field.
 */
export const REQUESTS: Readonly<Record<string, RequestDescription>> = {
  // Settings, texts and messages
  'GET frontendconfig': {},
  'GET frontendconfig/lang/:language': {},
  'GET frontendconfig/list/providers/parameters/QR_CODE_MATCHER_REGEX': {},
  'POST frontendlogging': {
    body: fields<FrontendLogReport>()('error request details stacktrace'),
  },
  'GET utils/message': {},
  'GET utils/version': {},
  'GET ptinfo/areainfo': {},
  'GET faq/all': { query: 'lang' },
  'POST feedback': { body: fields<FeedbackMessage>()('feedbackCategory feedback emailAddress') },
  'POST feedback/rating/:stars': {},

  // Session and account
  'POST auth': { body: fields<LoginData>()('username password tenant customerType') },
  'GET auth': {},
  'DELETE auth': {},
  'PUT auth/acceptTerms': {},
  'PUT auth/newsletter': { query: 'subscribe' },
  'GET auth/userProfile': { query: 'requestIDP' },
  'PUT auth/userProfile': { body: 'Profile' },
  'GET userCostAssignments': {},
  'PUT userCostAssignments': { content: 'the whole list of texts' },
  'GET country/forPackage/:number': {},
  'GET cards/myCards': {},
  'DELETE users': {},
  'POST users/permissions': { body: fields<profiles.UserPermissions>()('userPermissions') },
  'POST notification': {
    body: fields<PushSubscriptionRequest>()(
      'endpoint expirationTime key auth subscriptionType otherTokens',
    ),
  },
  'DELETE notification': {},
  'POST registration/register': {
    body: fields<RegistrationRequest>()(
      'email firstName name password newsletter birthDate customerNr city countryCode houseNumber iban',
      'isCustomer registrationTariffDTO phoneNumber street title zipCode',
    ),
  },
  'POST registration/complete': { body: 'token' },
  'POST logincredentials/pwd': { body: 'tenant login' },
  'POST logincredentials/tkn': { body: 'token login' },
  'POST logincredentials/confirm': { body: 'token password passwordRepeated' },
  'GET phoneNumber/validate/:number': {},
  'POST users/verify/phone/register': {
    body: fields<phones.PhoneNumberRegistrationRequest>()('phoneNumber'),
  },
  'POST users/verify/phone/confirm': {
    body: fields<phones.VerificationCodeRequest>()('verificationCode'),
  },
  'GET providerUserRelation/subscriptionBenefit': {},
  'GET freefloating/partner/nextbike': {},
  'POST freefloating/partner': {
    query: 'hasDigitalAbo',
    body: fields<PartnerNumberRequest>()('partnerNumber provider'),
  },
  'DELETE freefloating/partner': {},
  'GET identity/drivinglicense/init': {},
  'GET identity/drivinglicense/ongoing': {},
  'GET identity/status/drivinglicense/last': {},
  'POST identity/drivinglicense/deep/init': {
    body: fields<profiles.DrivingLicenseData>()('licenceNo dateOfIssue'),
  },
  'GET identity/id/init': {},
  'GET identity/id/ongoing': {},

  // Favourites
  'GET favorite': { query: 'type contentString' },
  'POST favorite': { body: fields<Favorite>()('id type content') },
  'PUT favorite/:id': { body: fields<Favorite>()('id type content') },
  'DELETE favorite/:id': {},

  // Places and vehicles
  'GET places/search': {
    query:
      'searchText placeTypes offset maxResults searchProvider searchIntent mobilityProviders focusLatitude ' +
      'focusLongitude',
  },
  'GET places/reverseGeoCode': { query: 'lat lng' },
  'GET places/:id': {},
  'GET areainformation': {
    query: 'latitude longitude radius locationWindow placeOrOtherMobilityTypes provider',
  },
  'POST areainformation': {
    body: fields<places.AvailabilityRequests>()('availabilityRequestDTOS:Period'),
  },
  'GET areainformation/:id': {
    query: 'startLocalDateTime endLocalDateTime userPositionLat userPositionLon',
  },
  'GET areainformation/publicTransport/sourceSystem/:id': {
    query: 'userPositionLat userPositionLon placeLat placeLon',
  },
  'GET areainformation/calendarEntries/:id': { query: 'fromDate toDate' },
  'GET linedata': { query: 'tripId' },
  'GET price': { query: 'startPlaceId endPlaceId lineName startLocalDateTime' },
  'GET filters/maps': {},
  'GET mapservice/geojson/url': { query: 'locationWindow types provider' },
  'GET mapservice/geojson/layer/:layer': { query: 'locationWindow types provider' },
  'GET freefloating': { query: 'latitude longitude radius locationWindow types provider' },
  'GET freefloating/vehicle/:provider/:id': { query: 'userPositionLat userPositionLon placeId' },
  'POST freefloating/vehicle/qrcode': { body: 'value' },
  'GET freefloating/pricing/:provider/:id': {},
  'GET freefloating/v2/zone/:provider': {},
  'POST weather/weatherinfo': { query: 'time', body: 'Location' },

  // Rentals
  'POST freefloating/book': { body: VEHICLE_RESERVATION },
  'POST freefloating/book/cancel': { body: VEHICLE_RESERVATION },
  'POST freefloating/start': {
    body: 'CardCheck vehicle:Vehicle stationVehicle userStartLocation:UserLocation',
  },
  'POST freefloating/pause': { body: RENTAL_CHANGE },
  'POST freefloating/resume': { body: RENTAL_CHANGE },
  'POST freefloating/openLock': { body: RENTAL_CHANGE },
  'POST freefloating/end': { body: RENTAL_CHANGE },

  // Bookings
  'GET bookings/customer': {
    query: 'offset maxResults descending mode excludePublicTransport provider',
  },
  'GET bookings/customer/currentBookings': {},
  'GET bookings/customer/:id': {},
  'GET bookings/customer/:id/ical': {},
  'POST bookings/customer': { body: 'SharingBooking' },
  'POST bookings/customer/bookAndUnlock': { body: 'SharingBooking' },
  'PUT bookings/customer/:id': {
    body: fields<orders.BookingChangeRequest>()('newStartLocalDateTime newEndLocalDateTime'),
  },
  'DELETE bookings/customer/:id': {},
  'PUT bookings/customer/unlock/:id': { body: 'Booking' },
  'PUT bookings/customer/lock/:id': {},
  'PUT bookings/customer/close/:id': { body: 'Booking' },
  'PUT bookings/customer/setCostAssignment/:id': { content: 'the text, without quotation marks' },
  'GET vehiclefeedback': { query: 'bookingId' },
  'POST vehiclefeedback': {
    body: fields<orders.VehicleFeedback>()('id bookingId feedback cleanliness'),
  },
  'POST bikebox/book': {
    body: fields<orders.BikeBoxBookingRequest>()(
      'provider placeId placeName startTime endTime sourceSystemTicketId price',
    ),
  },
  'GET bikebox/unlock': { query: 'bookingId' },

  // Journeys
  'GET journeys': { query: JOURNEY_SEARCH },
  'GET journeys/stream': { query: JOURNEY_SEARCH },
  'GET journeys/update': { query: `uuid ${JOURNEY_SEARCH}` },
  'GET journeys/updateRequiresUser': { query: `uuid ${JOURNEY_SEARCH}` },
  'POST ostreldata/appusage/connectionchoice': {
    body: fields<ConnectionChoice>()('chosenConnection sortedConnections sortingType'),
  },
  'POST bookings/customer/journey': { body: 'Journey CardCheck' },
  'POST bookings/customer/checkout': {
    query: 'isDepartureMonitorRequest',
    body: 'Journey publicTransportCheckoutItems',
  },
  'POST bookings/customer/bookFromCart': {
    body: fields<carts.ShoppingCart & Later>()(
      'items:CartItem onlyPossibleInCash removedItems addedLater',
    ),
  },
  'GET bookings/customer/buyTicketsFromExternalCart': { query: 'orderId' },
  'POST bookings/customer/publicTransport': {
    body: fields<orders.PublicTransportBookingRequest>()(
      'startStopId endStopId startTime startLocalDateTime',
    ),
  },

  // On-demand buses and taxis
  'GET ondemand/providers': {},
  'GET ondemand/:provider': {},
  'POST ondemand/ride/request': {
    query: 'skipPublicTransportCheck',
    body: fields<OnDemandRideRequest>()(
      'providerId origin:Location destination:Location adults children storageSpaces wheelchairs walkers',
      'childSeats hasSeverelyHandicappedPass departure timeInMillis babyStrollers user localDateTime',
    ),
  },
  'GET ondemand/ride/:provider/:id': {},
  'DELETE ondemand/ride/:provider/:id': {},
  'GET ondemand/ride/:provider/:id/location': {},
  'POST ondemand/book/:provider/:id': {},
  'GET taxi/properties': {},
  'POST taxi/routeEstimation': { body: 'TaxiRide' },
  'POST taxi/order': {
    body: fields<taxi.TaxiOrderRequest>()(
      'startLocation:Location endLocation:Location orderTime orderLocalDateTime taxiProperties:TaxiChoice',
      'bookingId pickUpName destinationTitle routeEstimation:TaxiEstimation payment3dSecureState',
      'payment3dSecureSuccessUrl payment3dSecureFailedUrl',
    ),
  },
  'GET taxi/status/:id': {},
  'GET taxi/currentStatus/:id': {},
  'DELETE taxi/:id': {},

  // Tickets
  'GET ticketshop/tickettypes': {},
  'GET ticketshop/startareas': { query: 'ticketName' },
  'GET ticketshop/destinationareas': { query: 'ticketName startArea' },
  'GET ticketshop/subscriptionstartoptions': { query: 'ticketName' },
  'GET ticketshop/relations': { query: 'pricelevel' },
  'POST tickets/buy': {
    body: `TicketRide ${fields<Omit<tickets.TicketBuyRequest, keyof tickets.TicketRide>>()(
      'ticketName sourceSystemId numAdults numChildren numOther noValidation',
    )}`,
  },
  'GET tickets/lastBought': {},
  'POST tickets/validate/:id': { body: 'TicketRide' },
  'GET tickets': { query: 'descending mode checkSubscription' },
  'GET tickets/history': { query: 'offset maxResults descending mode' },
  'GET ptsubscription/requestCancel/:id': {},
  'DELETE ptsubscription/cancel/:id': {},

  // Payment and costs
  'GET payment/customer/getCustomer': {},
  'GET payment/customer/paymentMigrationInfo': {},
  'POST payment/customer/checkoutCustomer': { query: 'preselectedPaymentMethod' },
  'POST payment/customer/confirmCustomer/:token': {},
  'POST payment/customer/cancelCustomer/:token': {},
  'PUT payment/customer/favourPaymethod/:id': {},
  'PUT payment/customer/disablePaymethod/:id': {},
  'GET /paypal': {},
  'POST /paypal': { body: 'billingAgreementToken approvalUrl approvalMethod' },
  'GET costcontrol': {},
  'GET costcontrol/:type': {},
  'GET costcontrol/TANDRO': {},
  'GET invoices/myinvoices': { query: 'maxResults offset descending' },
  'GET invoices/myinvoices/:id': {},
  'GET invoices/booking/:id': {},
  'GET contract/myContract': {},
  'POST contract/myContract/add': { body: 'tariffName' },
  'POST contract/myContract/remove': { body: 'tariffName' },
  'POST contract/myContract/change': { body: 'tariffName' },
  'DELETE contract/myContract/cancelChange': {},
  'GET tariffmodules/getAvailableTariffs': {},
  'GET tariffmodules/getChangeableTariffs': {},
  'GET coupons/activated': {},
  'GET coupons/coupon': { query: 'code' },
  'POST coupons/:id/activate': {},
  'POST coupons/:id/redeem': {},

  // Own cars
  'GET tandro/cars/mycar': {},
  'GET tandro/cars/currentBooking': {},
  'GET tandro/schedule/car/:id/calendar': { query: 'fromDate toDate' },
  'POST tandro/schedule': {
    body: fields<ownCar.TandroScheduleDTO>()(
      'periodic carId startLocalDateTime endLocalTime endLocalDate repeatOnWeekDays',
    ),
  },
  'PUT tandro/schedule/:scheduleId/:id': { body: 'Slot' },
  'DELETE tandro/schedule/:scheduleId/:id': {},

  // Check-in and trip recording
  'GET cibo/token': {},
  'GET cibo/tickets': { query: 'maxResults offset' },
  'POST cibo/payment/reservation': { body: PAYMENT_RESERVATION },
  'POST cibo/payment/reservation/cancel': { body: PAYMENT_RESERVATION },
  'GET users/tracking/mobility': {},
  'POST users/tracking/mobility': {
    body: fields<MobilityTrackingSettings>()(
      'trackingEnabled privacyAccepted inRaffleParticipated lastActivated lastDeactivated',
      'numberOfSuccessfulTracksInUniqueDays',
    ),
  },
  'POST users/tracking/mobility/success': { content: 'a list of times in epoch milliseconds' },
  'DELETE users/tracking/mobility/track': {},
  'GET motiontag/getJWT': {},
};
