import { rearWarehouse, type DeviceUser, type Goods } from '@/backRoom'
import type { Text, Translate } from '@/api'
import { kept } from '@/store'

export interface RecordLine extends Pick<Goods, 'barcode' | 'skuSrorages' | 'currentskuSroragesStr'> {
  id?: number
  skuId?: number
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

/** The lines of these goods. Several SKUs may share a barcode, or have none. */
export const linesOf = (lines: RecordLine[], barcode: string, skuId?: number) =>
  lines.filter((line) => (skuId && line.skuId ? Number(line.skuId) === Number(skuId) : line.barcode === barcode))

/** The first line of these goods that still lacks a piece. */
export const lineToPrepare = (...goods: Parameters<typeof linesOf>) =>
  linesOf(...goods).find((line) => line.stockUpQty < line.qty)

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

/** Lines may lack their ids: their position then tells them apart. */
export const lineKey = ({ id }: Pick<RecordLine, 'id'>, place: number) => id || place

/** The prepared pieces, by their line. */
export type Prepared = Record<number, number>
export const preparedOf = ({ dtls }: MoveRecord): Prepared =>
  Object.fromEntries(dtls.map((line, place) => [lineKey(line, place), line.stockUpQty]))

/** Who is to bring or fetch the goods. A record may have the person's number alone. */
export function personName(t: Translate, id: number, name?: string) {
  if (name || !id) return name || t('nobodyNamed', '无')
  const own = kept.USER_INFO.get()
  return id === own?.employeeId ? own.userName : t('somebodyNamed', '已指定')
}
