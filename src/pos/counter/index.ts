/**
 * What the till knows of its counter: the chain's settings, the user's rights, texts, employees, printers and logs.
 * Begin with `settings.ts`, which says what each setting means, and `open.ts`, which opens the till's pages.
 */
export { deviceInfoLogger, sampleMemory, type MemoryRecord } from './deviceInfoLogger'
export { employeesOf } from './employees'
export { briefly } from './learnt'
export { mayEnterGoods, maySell } from './mayEnterGoods'
export {
  backTo,
  cashierPage,
  openBeside,
  openGoods,
  openLine,
  openSoldOrder,
  reportUnconfirmed,
  toCashier,
  tillIsElsewhere,
  tillIsOpen,
  useUnconfirmedCheck,
  tillOpeningFailed,
  useOpenTill,
} from './open'
export { askOpenQuestions, followQuestions, type OpenQuestion } from './openQuestions'
export { DigitalTypeParameters, organisationNumber, ParameterHandle, ReturnParameterValue } from './parameters'
export { isOpensystemSever } from './organisation'
export { POSCounterPrintList, reachesKitchens } from './printers'
export { ofCustomer, selectRequests } from './selectRequests'
export { initPOSCenterTimer, loadOldSwitches, POSCenter } from './switches'
export { CheakPayFastPayDetailInfo, JudgingConnectivity } from './terminal'
export { useTillTexts } from './texts'
export { logger, type Trace } from './trace'
