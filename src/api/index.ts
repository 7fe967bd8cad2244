export { askAdmission, type ShopCheck } from './admission'
export { needEnglish, readsChinese, registerEnglish } from './ownTexts'
export { allRows, answeredPage, findRow, rowsFrom, rowWith, withLists, type Answer, type PageAnswer } from './answer'
export { canInstall, installRelease, newerRelease, requiredRelease, type Release } from './appRelease'
export { call } from './call'
export { connectGuide } from './askers'
export { routerFieldOf, request } from './client'
export { messageOf, ReportedError, ServerError, type Outcome } from './errors'
export { config, pictureUrl, serviceUrl, smallPictureUrl, type ServicePrefix } from './environment'
export { foreignHost, isKnownHost, isPartner, mayHoldToken, mayReceiveToken, reachable, socketAddress } from './hosts'
export {
  defaultLanguageName,
  FIND_SYSTEM_LANGUAGE,
  followSystem,
  GET_LANGUAGE_BY_URL,
  getSystemLanguages,
  setAppLanguage,
  initialLanguage,
} from './languages'
export type { ParameterCode, Parameters } from '@/store'
export { forgetSystemParams, GET_SYSTEM_PARAM, GET_SYSTEM_PARAMS } from './parameters'
export {
  GET_BUTTON_PERMISSION,
  getButtonPermission,
  grants,
  setGuessedRights,
  pricesFor,
  rightsOn,
  useRights,
  type PriceRight,
  type PriceRule,
} from './permissions'
export { prepareSession, session, signInPage, type Entry } from './session'
export { addressIn, safePicture, safeUrl } from './safeUrl'
export { forgetAtSignIn, remember } from './remember'
export { loadSettings, settings, waitForSettings, type Settings } from './settings'
export { reasonOf, showError, tellUncaught } from './showError'
export { untranslated, useTexts, type Text, type Translate } from './texts'
export { aesEncrypt, requestToken, type Credentials, type Grant } from './token'
export { upload } from './upload'
export { translateUsualWords } from './usualWords'
