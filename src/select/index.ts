/**
 * Choosing records of the back end. `recordTypes.ts` lists everything that can be chosen; the select page, the filter popup
 * (`AppFilterSelect`) and `usePicks` use it.
 */
export { default as AppFilterSelect } from './AppFilterSelect.vue'
export { chooseInSheet } from './chooseInSheet'
export { idsOf, namesOf } from './chosenRows'
export { completed, selectedIn } from './fullRequest'
export {
  selectResult,
  selectSetting,
  type SelectRequest,
  type SelectRow,
  type TreeChoice,
  type TreeSelectRequest,
} from './kept'
export { default as PickRow } from './PickRow.vue'
export { addRecordTypes, pageOf, type RecordType } from './recordTypes'
export { chosenText, dictRequest, logisticsRequest, ouRequest, ouRow, stockRequest, textsRequest } from './requests'
export { rowsOf } from './rowsOf'
export type { Chosen } from './useFilterSelect'
export { usePicks } from './usePicks'
