// Import dateTimeHelper (GetDateTime with "-") and posArithmetic (the till's arithmetic) from their own files, because
// their names wouldn't be clear here.

// For new code. The README says which function to use.
export { deviceTime, learnTime, setTimeOffset, serverTime } from './clock'
export { dayText, fullDayText, fullMomentText, isKnownDate, momentText, plainDay, spanText } from './dayText'
export { dateText, readDate, type DateValue } from './dateText'
export { GET_DAY, GetDateTime } from './dates'
export { GetUTCDateStr, slashedNow } from './utcTexts'
export { FLOAT_CALC } from './floatCalc'
export {
  AMONTDECIMAL,
  keepDigits,
  moneyText,
  ownCurrencySign,
  priceText,
  rounded,
  setCurrencySign,
  tenthsText,
} from './money'
export { figureText, isFall, type FigureForm } from './figureText'
export { thousandFilter } from './numberFormat'
export { SET_DECIMAL_PLACES } from './decimals'
export { plainDigits, typedNumber, type NumberInputOptions } from './inputNumber'
export { smallToBig } from './capitals'
export { allByName } from './allByName'
export { wordsOf } from './wordsOf'
export { formatText } from './text'
export { DEEP_CLONE, filled, hasDifferentValuesInFields, isSameJson, pick, safeJsonParse } from './objects'
export { patch } from './patch'
export { DEBOUNCE, THROTTLE } from './rateLimit'
export { oneByOne } from './oneByOne'
export { loadOnce } from './loadOnce'
export { isOlder } from './version'

// These names are agreed on for the whole system. Use them only for requests and screens that need exactly this form.
export { getCookie, isAliPayBrowser, isWechatBrowser } from './browserCheck'
export { getCurrentMonthLast, getEndTime, getLast3Month, getStartTime, firstDay, yesterday } from './dateRangeHelpers'
export {
  convertUTCTimeToLocalTime,
  formatDate,
  formatTime,
  GET_CURRENT_DATE,
  getBeginningDate,
  getFirstDayOfWeek,
  getMonthDay,
  getTime,
  IS_DATE_FORMAT,
  speacialAddTime,
  utcTime,
} from './dates'
export { INPUT_NUMBER, systemFormatNumber } from './inputNumber'
export { mobileEncryption, nameEncryption } from './maskHelpers'
export { FMONEY, KEEPDECIMALDIGITS } from './money'
export { FMONEYNoDecimal, keepTwoDecimalFull, NUM_FORMATTER, numberToCurrencyNo } from './numberFormat'
export { debounce, debounce as _debounce, throttle } from './rateLimit'
export { replacePattern as replaceString, toUpperCase } from './text'
export { GET_ZERO_HOUR_BY_TIMEZONE, setUserTimeZone, TIMEZONE_TRANS } from './timeZone'
export { getUTCEnd, getUTCStart, GetUTCDateDayN, isUtcDate } from './utcTexts'
