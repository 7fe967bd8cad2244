import { stored, storedFamily } from '@/platform'
import type {
  BatchAnswer,
  ScanPageQuestion,
  ScanChanges,
  ScanRow,
  SelectBatch,
  AddGoodsAnswer,
  AddGoodsQuestion,
  TipsQuestion,
  TipsAnswer,
  UnsavedScans,
} from './keys'
import type { BillHeader } from '../bill/kind'

/** A bill's own name: what is entered for it on other pages is kept under this, and no other bill gets it. */
export const cachedDataKey = ({ kind, id, draft }: { kind: { pageKey: string }; id: number; draft?: string }) =>
  `${kind.pageKey}-${id || draft}`

// Questions and answers between pages belong to this window.
const inSession = { in: 'session', until: 'signOut' } as const

/** The question to the page that adds goods, and its answer. */
export const specConfig = stored<AddGoodsQuestion>('specConfig', inSession)
export const specResult = stored<AddGoodsAnswer>('specResult', inSession)
/** The question to the scan page, and its answer. */
export const fastConfig = stored<ScanPageQuestion>('fastConfig', inSession)
export const fastResult = stored<ScanRow[]>('fastResult', inSession)
export const selectBatch = stored<SelectBatch>('selectBatch', inSession)
export const selectBatchResult = stored<BatchAnswer>('selectBatchResult', inSession)
/** The question to the page that shows what keeps a bill from being saved, and its answer. */
export const stockStorageSetting = stored<TipsQuestion>('stockStorageSetting', inSession)
export const stockStorageTipsResult = stored<TipsAnswer>('stockStorageTipsResult', inSession)
/** A bill's header, for the page that shows all of it and returns it with the changes. */
export const invModifyData = stored<{ dataModel: BillHeader; isModifiable: boolean }>('invModifyData', inSession)
export const invModifyResult = stored<Partial<BillHeader>>('invModifyResult', inSession)
/** The result of an action on several bills, for each of them. */
export const longConnectSetting = stored<{ listData: { billCode: string; result: string }[] }>(
  'longConnectSetting',
  inSession,
)

/** The settings of a stocktaking order's organisation, for counting without a network. */
export const systemParamsForScan = stored<Record<string, string | string[]>>('systemParamsForScan', {
  in: 'local',
  until: 'signOut',
})

/** The organisation of `systemParamsForScan`. */
export const scanParametersOuId = stored<number>('scanParametersOf', { in: 'local', until: 'signOut' })

// Counted pieces stay after a sign-out, under the bill's `cachedDataKey`.
const untilRemoved = { in: 'large', until: 'removed' } as const
/** Scans that their bill has not saved yet. Each bill has its own: another window may hold another bill. */
export const scansByBill = storedFamily<UnsavedScans>('unsavedScans:', untilRemoved)
export const scanChangesByBill = storedFamily<ScanChanges>('scanChanges:', untilRemoved)
