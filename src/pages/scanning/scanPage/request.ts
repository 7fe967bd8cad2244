import { fastConfig, type ScanPageQuestion } from '@/bills/questions'

const defaults = {
  title: '',
  qtyKey: 'qty',
  disabled: false,
  disabledPlaceholder: '分区已冻结，无法扫码',
  qtyDisabled: false,
  qtyMax: 999999,
  accumulation: true,
  hasUnique: false,
  isLocalDatabase: false,
  billCode: '',
  locationCode: '',
  ignoreStatus: false,
  outOuId: '' as number | '',
  saleModeIds: [] as number[],
  ids: [] as number[],
  notInIdsMessage: '',
}

/** The options set by the bill that opened this page. */
export type ScanRequest = ScanPageQuestion & typeof defaults

/** The request stays where it is stored: a reload reads it again. */
export const readRequest = (): ScanRequest => ({ ...defaults, ...fastConfig.get() })
