import { rearWarehouse, type DeviceUser, type Goods } from '@/backRoom'
import type { Text, Translate } from '@/api'

export interface RecordLine extends Pick<Goods, 'barcode' | 'skuSrorages' | 'currentskuSroragesStr'> {
  id?: number
  /** The pieces that were asked for, and those that have been prepared. */
  qty: number
  stockUpQty: number
  /** The purpose. */
  status: number
  statusName?: string
  productName?: string
  specValueName?: string
}

/** Goods that somebody in the back room prepares, or takes in. */
export interface MoveRecord {
  id: number
  billCode: string
  billDate: string
  /** 0 leaves the back room, 1 comes into it. */
  moveType: number
  senderId: number
  senderName?: string
  receiverId: number
  receiverName?: string
  qty: number
  stockUpStatus: number
  dtls: RecordLine[]
}

/** By `stockUpStatus`. */
export const stockUpNames: Text[] = [
  ['toBePrepared', '待备货'],
  ['isBeingPrepared', '备货中'],
  ['isPrepared', '已备货'],
]

export const directions: Text[] = [
  ['backToFront', '后仓 → 前店'],
  ['frontToBack', '前店 → 后仓'],
]

/** The first line of these goods that still wants a piece. */
export const wantingLine = (lines: RecordLine[], barcode: string) =>
  lines.find((line) => line.barcode === barcode && line.stockUpQty < line.qty)

/**
 * Whether the user may prepare a record: the sender, for goods that leave the back room, and the receiver, for those that
 * come in. Where nobody is named, anybody in the back room may.
 */
export function mayPrepare(
  { moveType, senderId, receiverId }: MoveRecord,
  device?: Pick<DeviceUser, 'employeeId' | 'typeId'>,
) {
  const named = moveType === 0 ? senderId : receiverId
  return named ? named === device?.employeeId : device?.typeId === rearWarehouse
}

/** The messages for everybody else, by the step and the direction. */
export const refusals: Record<'scan' | 'confirm' | 'reset', Text[]> = {
  scan: [
    ['notSender', '您不是当前送货人'],
    ['StoreBackWarehouseTips14', '您不是当前领货人'],
  ],
  confirm: [
    ['notSender', '你不是当前送货人'],
    ['StoreBackWarehouseTips14', '您不是当前领货人'],
  ],
  reset: [
    ['notSender', '你不是当前送货人'],
    ['StoreBackWarehouseTips14', '你不是当前领货人'],
  ],
}

/** The prepared pieces, by the id of their line, or its place where lines have none. */
export type Prepared = Record<number, number>
export const preparedOf = ({ dtls }: MoveRecord): Prepared =>
  Object.fromEntries(dtls.map(({ id, stockUpQty }, place) => [id || place, stockUpQty]))

/** Some records name their people by number alone. */
export function personName(t: Translate, id: number, name?: string, device?: DeviceUser) {
  if (name || !id) return name || t('nobodyNamed', '无')
  return id === device?.employeeId ? device.employeeName : t('somebodyNamed', '已指定')
}
