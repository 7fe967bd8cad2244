// Imported from their own files, since their names say too little here: dateTimeHelper (GetDateTime with "-") and
// posArithmetic (sums and products, and the quotient of the till).
export { allByName } from './allByName'
export { getCookie, isAliPayBrowser, isWechatBrowser } from './browserCheck'
export { smallToBig } from './capitals'
export { deviceTime, learnTime, recallTime, serverTime } from './clock'
export { getCurrentMonthLast, getEndTime, getLast3Month, getStartTime, firstDay, yesterday } from './dateRangeHelpers'
export {
  convertUTCTimeToLocalTime,
  formatDate,
  formatTime,
  GET_CURRENT_DATE,
  GET_DAY,
  getBeginningDate,
  GetDateTime,
  getFirstDayOfWeek,
  getMonthDay,
  getTime,
  IS_DATE_FORMAT,
  speacialAddTime,
  utcTime,
} from './dates'
export { dateText, readDate, type DateValue } from './dateText'
export { dayText, fullDayText, fullMomentText, isKnownDate, momentText, plainDay, spanText } from './dayText'
export type { DateForm } from './dateTimeHelper'
export { SET_DECIMAL_PLACES } from './decimals'
export { figureText, isFall, type FigureForm } from './figureText'
export { FLOAT_CALC } from './floatCalc'
export {
  INPUT_NUMBER,
  plainDigits,
  systemFormatNumber,
  type NumberInputOptions,
  type PosNumberOptions,
  typedNumber,
} from './inputNumber'
export { mobileEncryption, nameEncryption } from './maskHelpers'
export { AMONTDECIMAL, FMONEY, KEEPDECIMALDIGITS, keepDigits, moneyText, priceText, rounded, tenthsText } from './money'
export { FMONEYNoDecimal, keepTwoDecimalFull, NUM_FORMATTER, numberToCurrencyNo, thousandFilter } from './numberFormat'
export { DEBOUNCE, debounce, debounce as _debounce, THROTTLE, throttle } from './rateLimit'
export { DEEP_CLONE, filled, hasDifferentValuesInFields, safeJsonParse } from './records'
export { wordsOf } from './wordsOf'
export { formatText, replacePattern as replaceString, toUpperCase } from './text'
export { GET_ZERO_HOUR_BY_TIMEZONE, setUserTimeZone, TIMEZONE_TRANS } from './timeZone'
export { getUTCEnd, getUTCStart, GetUTCDateDayN, GetUTCDateStr, isUtcDate } from './utcTexts'
export { isOlder } from './version'
