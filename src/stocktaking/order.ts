import type { Bill, BillHeader } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import { isWithMaker, type Status } from '@/bills/review'
import { safeJsonParse, serverTime } from '@/common'
import type { Row } from '@/localdb'
import { kept } from '@/store'
import { codesIn, parsePropertyDtos } from './counts/lines'

/** The header of a stocktaking order, as the back end keeps it. Its lines are kept on the device. */
export interface OrderHeader extends BillHeader {
  billCode: string
  manualCode: string
  /** The stocktaking plan that the order belongs to. */
  planBillCode: string
  billDate: string
  /** The time as of which the books are compared. */
  invTime: string
  ouId: number | ''
  ouName: string
  firstCheckStatus: Status
  stockId: number | ''
  stockName: string
  /** 1 for a shop's warehouse. */
  stockTypeId?: number
  deptId?: number | ''
  firstCounter: string
  firstCountDate: string
  /** The brand or category that the order is limited to; '' without a limit. */
  brandId: number | ''
  categoryId: number | ''
  secondCountEnabled: boolean
  /** The order is counted by zones. */
  zoning: boolean
  countPositiveEnabled: boolean
  countZeroEnabled: boolean
  countNegativeEnabled: boolean
  /** 2 takes goods by conditions, 3 takes only what is found. */
  scopeId: number | string
  scopeName: string
  /** The goods conditions as JSON text, and in words. */
  productFilterJson: string
  productFilterDescription: string
}

/** Whether the header is complete. One from the master data isn't: it is enough for counting, but not for sending. */
export const isWhole = (header: OrderHeader) => header.scopeId !== undefined

/** Whether the order is under review or audited. Then nobody can count any more, and the submitted counts are valid. */
export const isReviewed = ({ firstCheckStatus }: Pick<OrderHeader, 'firstCheckStatus'>) =>
  !isWithMaker(Number(firstCheckStatus))

/** The fields of a new order that only the back end reads. */
const backEndFields = () => ({
  isProductEntry: false,
  stockcountTypeId: 1,
  stockcountTypeName: '店铺自盘',
  secondCounter: '',
  secondCountDate: '',
  countStatus: 1,
  dtlCreateDtoList: [],
  dtlUpdateDtoList: [],
  dtlDeleteDtoList: [],
  zoningCreateDtoList: [],
  zoningUpdateDtoList: [],
  zoningDeleteDtoList: [],
})

export function newHeader(): OrderHeader {
  const now = serverTime().toISOString()
  return {
    ...backEndFields(),
    id: 0,
    billCode: '',
    manualCode: '',
    planBillCode: '',
    billDate: now,
    invTime: now,
    ouId: Number(kept.ouId.get()),
    ouName: kept.ouName.get() ?? '',
    firstCheckStatus: '',
    stockId: '',
    stockName: '',
    deptId: '',
    firstCounter: '',
    firstCountDate: '',
    brandId: '',
    categoryId: '',
    secondCountEnabled: false,
    zoning: false,
    countPositiveEnabled: true,
    countZeroEnabled: true,
    countNegativeEnabled: true,
    remark: 'APP生成',
    scopeId: '',
    scopeName: '',
    productFilterJson: '',
    productFilterDescription: '',
  }
}

/** How an order is counted. */
export const byLines = 1
export const byZones = 2

/** The order as its page and all its modules see it: a bill whose lines are the local ones outside zones. */
export interface Order extends Bill<OrderHeader> {
  /** Whether zones are scanned and submitted, or lines. */
  readonly mode: typeof byLines | typeof byZones
  /** The zone that was last opened for counting. */
  currentZoneName: string
  /** Reads the local lines outside zones again, from the first. */
  loadLines: () => Promise<void>
  /** Reports a failed read of the local tables, and warns of it once. */
  dtlLoadErrorHandler: (error: unknown, place: string) => void
  /** Whether the counts were submitted and are unchanged. Then the order may be sent on. */
  isSubmitted: boolean
  /**
   * Whether the lines are those that all devices have submitted, for viewing only, because the order is under review or
   * this device has no lines of it.
   */
  isElsewhere: boolean
  /** The local tables could not be read, so nothing may be sent that could be less than what was counted. */
  unreadable: boolean
}

/** A counted line as the page holds it. */
export interface CountedLine extends BillLine {
  groupId?: number | null
  locationCode: string
  /** The name of its zone, on lines that were submitted. */
  zoningName?: string
  batchNo: string
  firstQty: number | ''
  /** null when the books don't know it. */
  invQty: number | null
  firstDiffQty: number | null
  productUniqueCode: string[]
  basProductPropertyRpcDtos: unknown[]
  /** The batch under which the line is stored, while another is being chosen. */
  storedBatchNo: string
}

const isOn = (value: unknown) => safeJsonParse<unknown>(value, false) === true

/** A stored quantity. The local tables write what they don't know as "null". */
export function quantityOf(value: unknown): number | null {
  if (value === '') return null
  const number = Number(safeJsonParse<unknown>(value, null) ?? NaN)
  return Number.isNaN(number) ? null : number
}

export const lineOf = ({ DID: _row, ...row }: Row<'stocktakingDetail'>): CountedLine => ({
  ...row,
  skuId: Number(row.skuId),
  retailPrice: Number(row.retailPrice) || 0,
  batchNo: row.batchNo ?? '',
  storedBatchNo: row.batchNo ?? '',
  firstQty: quantityOf(row.firstQty) ?? '',
  invQty: quantityOf(row.invQty),
  firstDiffQty: quantityOf(row.firstDiffQty),
  validDays: Number(row.validDays) || 0,
  uniqueMgt: isOn(row.uniqueMgt),
  lotMgt: isOn(row.lotMgt),
  validityMgt: isOn(row.validityMgt),
  productUniqueCode: codesIn(row.productUniqueCode),
  basProductPropertyRpcDtos: parsePropertyDtos(row.basProductPropertyRpcDtos),
})

/** On the back end a zone's code includes the device that counted it, so two devices can each have a zone "A1". */
export const zoneCode = (zone: string, device: string) => `${zone}-${device}`
export const withoutDevice = (message: string, device: string) => message.replaceAll(`-${device}`, '')
