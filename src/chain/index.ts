/**
 * The chain's own gateway, which exists beside the ERP and serves wholesale accounts, applications and the data warehouse.
 * `chain('accounts').post('/customer/send/phone/code', …)` returns the gateway's data and message.
 */
export {
  addressOf,
  chainPageAddress,
  chainPictureUrl,
  isChainPage,
  isTrial,
  withId,
  type ChainService,
} from './addresses'
export { newStoreReview, saveNewStore } from './assumed'
export { asChainPhotos, signedUrl } from './files'
export { default as NewFooter } from './NewFooter.vue'
export {
  chain,
  chainBasicData,
  chainDocuments,
  chainEmployees,
  chainMasterData,
  openChainPage,
  type ChainDocument,
} from './gateway'
export { pickFilter, progressTabs, userFilters } from './filters'
export { chainListRequest, withoutEmpty } from './lists'
export { useChainRights, type ChainRight } from './rights'
export { listenToChain } from './socket'
export { useChainSteps } from './steps'
