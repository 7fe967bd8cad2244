/** Shared by the pages of the store terminal: see README.md. */
export {
  administrativeRow,
  applicantRow,
  dictRow,
  dictTree,
  regionRow,
  type Application,
  type ApplicationKind,
} from './applications/application'
export { beginApplication } from './applications/begin'
export { default as ApplicationCard } from './applications/ApplicationCard.vue'
export { default as ApplicationPage } from './applications/ApplicationPage.vue'
export {
  definitionsOf,
  editedPropertys,
  gatherGroups,
  groupRows,
  groupsOf,
  propertyOwners,
  reqPropertys,
  spreadGroups,
  valuesText,
  type PropertyValue,
  type ProType,
} from './applications/properties'
export {
  applicantFilter,
  applicationTabs,
  hasPlace,
  applicationQuery,
  regionFilter,
  type ApplicationList,
  type ApplicationQuery,
  type ListedApplication,
} from './applications/lists'
export { default as PropertiesRow } from './applications/PropertiesRow.vue'
export { default as AuditOpinion } from './AuditOpinion.vue'
export { assumed } from './assumed'
export { useLineAdder, type NewLine } from './addLines'
export { newHeader, type RequestHeader } from './header'
export { consigneeRows, gatherConsignee, headerRecord, spreadConsignee } from './headerRecord'
export { changedRequest, dataInfo } from './kept'
export { requestKinds, type MenuUrl } from './kinds'
export { excessesOf, loadLimits, type Excess } from './limits'
export { described, isSameGoods, propertyOf, requestLines, unitPriceText, withQty, type RequestLine } from './lines'
export {
  shopFields,
  ouFilter,
  presetShops,
  requestList,
  shopFilter,
  type ListedRequest,
  type OfShops,
  type RequestQuery,
} from './lists'
export { default as OverLimit } from './OverLimit.vue'
export {
  findProps,
  firstChildNode,
  materialTerms,
  newProp,
  priceProps,
  propCategory,
  propSearch,
  valuesOf,
  type PropertyOption,
  type PropLine,
  type PropSearch,
} from './props'
export { default as RemoveButton } from './RemoveButton.vue'
export { default as RequestCard } from './RequestCard.vue'
export { default as RequestHead } from './RequestHead.vue'
export { default as RequestLines } from './RequestLines.vue'
export { default as RequestStart } from './RequestStart.vue'
export { default as ShopChooser, type ChosenShop } from './ShopChooser.vue'
export { reviewBody } from './review'
export { addressOf, ownCustomer, customerRestriction, shopDetails } from './shops'
export { useStoreTexts } from './texts'
export { useRequest } from './useRequest'
export { useOpinion } from './useOpinion'
