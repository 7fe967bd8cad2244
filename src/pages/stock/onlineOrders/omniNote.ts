import { call, withLists } from '@/api'
import type { Text, Translate } from '@/api'
import type { Fact } from '@/changes'
import { kept, useScope } from '@/store'
import { dispatch } from './assumed'
import type { Consignee } from './consignee'

export interface OmniLine {
  /** The line's place in the order: the same goods may stand in it twice, as bought and as a gift. */
  seq: number
  skuId: number
  skuCode: string
  barcode: string
  productCode: string
  productName: string
  productSpec?: string
  mainImage?: string
  location?: string
  qty: number
  /** The pieces that have been counted for the parcel. */
  checkQty: number
  lotMgt?: boolean
  validityMgt?: boolean
  validDays?: number
}

/** The code that all pieces of these goods share: the SKU code if they have no barcode yet. */
export const sharedCode = ({ barcode, skuCode }: Pick<OmniLine, 'barcode' | 'skuCode'>) => barcode || skuCode

/** An online order as a shop or a warehouse hands it out. */
export interface OmniNote extends Consignee {
  id: number
  soId: number
  billCode: string
  billTypeId: number
  soDate?: string
  adAreaLevel1?: string
  adAreaLevel2?: string
  adAreaLevel3?: string
  adAreaLevel4?: string
  waybillCode?: string | null
  logisticsId?: number | ''
  logisticsName?: string
  deliverer?: string | null
  delivererId?: number | null
  delivererCode?: string | null
  /** One of `dispatch`, as far as is known. */
  dispatchStatus: number
  dispatchStatuName?: string
  /** 2: waits to be sent. 6: sent. */
  transStatus: number
  transStatusName?: string
  distributionModeid: number
  distributionModeName?: string
  ouId: number
  shopName?: string
  stockId: number
  deliveryOuId: number
  deliveryOuName?: string
  deliveryShopName?: string
  deliveryStockId: number
  deliveryStockName?: string
  /** `businessStatus`: 4 to 6 wait to be sent, 7 is sent. */
  soExtDto?: { businessStatus?: number; orderPreDeliveryTime?: string }
  dnOmniDtlBasicDto: OmniLine[]
}

/** The fields of an order that the shop changes. */
export type NoteFields = Pick<OmniNote, 'waybillCode' | 'logisticsId' | 'logisticsName' | 'deliverer'>
export const fieldsOf = ({ waybillCode, logisticsId, logisticsName, deliverer }: OmniNote): NoteFields => ({
  waybillCode,
  logisticsId,
  logisticsName,
  deliverer,
})
export const factsOfFields = ({ waybillCode, logisticsName, deliverer }: NoteFields, t: Translate): Fact[] => [
  { key: 'logisticsName', label: t('logisticsCompany', '物流公司'), text: logisticsName ?? '' },
  { key: 'waybillCode', label: t('waybillCode', '运单号'), text: waybillCode ?? '' },
  { key: 'deliverer', label: t('deliverer', '发货人'), text: deliverer ?? '' },
]

/** The facts that a user reads before sending an order. Fields that a platform hides are left out: their masks differ each time. */
export const factsOfNote = (note: OmniNote, t: Translate): Fact[] => [
  ...factsOfFields(note, t),
  ...(note.isDesen
    ? []
    : [
        { key: 'consignee', label: t('consignee', '收货人'), text: note.consignee ?? '' },
        { key: 'consigneeMobile', label: t('consigneeMobile', '收货电话'), text: note.consigneeMobile ?? '' },
        { key: 'completeAddress', label: t('completeAddress', '收货地址'), text: note.completeAddress ?? '' },
      ]),
  ...note.dnOmniDtlBasicDto.map(({ seq, productName, productSpec, qty }) => ({
    key: `line ${seq}`,
    label: [productName, productSpec].filter(Boolean).join(' '),
    text: String(qty),
  })),
]

/** The second row of the list's tabs, by the state of the review. */
export const checkStatuses: { text: Text; checkStatus: number }[] = [
  { text: ['notChecked', '未复核'], checkStatus: 1 },
  { text: ['alreadyChecked', '已复核'], checkStatus: 2 },
]

export const waitingStatuses = [4, 5, 6]
export const shippedStatuses = [7]

/** Whether the customer fetches the goods, so that nothing is delivered. */
export const isSelfPickUp = ({ distributionModeid }: Pick<OmniNote, 'distributionModeid'>) => distributionModeid === 3
/** These are fetched only with the user's token. */
export const needsCertificate = (note: OmniNote) => note.platformId === 14 && isSelfPickUp(note)

/** An order that waits for its shipment may have gone in part: then its `transStatus` says nothing. */
export function isShipped({ transStatus, soExtDto }: OmniNote) {
  const status = soExtDto?.businessStatus ?? 0
  return shippedStatuses.includes(status) || (transStatus === 6 && !waitingStatuses.includes(status))
}

/** "open": the order waits to be sent, whatever has been done to it. "closed": the shop has nothing more to do with it. */
export function stageOf(note: OmniNote): 'open' | 'shipped' | 'closed' {
  if (isShipped(note)) return 'shipped'
  return waitingStatuses.includes(note.soExtDto?.businessStatus ?? 4) ? 'open' : 'closed'
}

/** The most likely next step of an open order. */
export function nextStep({ dispatchStatus }: OmniNote, isReviewed: boolean): 'accept' | 'check' | 'deliver' {
  if (dispatchStatus === dispatch.offered) return 'accept'
  return isReviewed ? 'deliver' : 'check'
}

/** Whether the shop can't change carrier and waybill. */
export function buttonDisabled2(note: OmniNote, isReviewed: boolean) {
  if (note.platformId === 101) return true
  if (note.billTypeId !== 204) return false
  return (
    isReviewed ||
    note.transStatus === 6 ||
    note.soExtDto?.businessStatus !== 4 ||
    isSelfPickUp(note) ||
    ![1, 2].includes(note.dispatchStatus)
  )
}

/** Whether an order goes out by courier and has no waybill: then it is refused once it is packed. */
export const lacksWaybill = (note: OmniNote) =>
  note.distributionModeid === 1 && !note.waybillCode && !buttonDisabled2(note, false)

/** Asks for all rows at once. */
export const everything = { skipCount: 0, maxResultCount: 999999 }

/** The warehouse for a request: that of the user's store, or 0 for users without a store. */
export const ownStockId = () => useScope().shop?.stockId ?? 0

/** An order as it is now, and whether its goods have been checked. If it names no deliverer, the user is filled in: `isFilled`. */
export async function fetchNote(id: number, options?: { quiet: boolean }) {
  const [answer, isReviewed] = await Promise.all([
    call.get<OmniNote>('omsPort', 'OmsDnOmniManagement/GetDnOmniResultDtl', { id }, options),
    call.get<boolean>('omsPort', 'OmsDnOmniCheckManagement/GetReviewResult', { soid: id }, options),
  ])
  const note = withLists(answer, 'dnOmniDtlBasicDto')
  const deliverer = kept.USER_INFO.get()?.employeeName
  const isFilled = !note.deliverer && note.dispatchStatus !== 3 && !!deliverer
  return {
    note: isFilled ? { ...note, deliverer } : note,
    /** The fields as they are stored. */
    fields: fieldsOf(note),
    isReviewed: !!isReviewed,
    isFilled,
  }
}

/** Ends the review or hands the goods over: the back end says whether they have gone. */
export const deliver = (
  { billCode, soId }: OmniNote,
  { isHandSend, selfCode }: { isHandSend: boolean; selfCode: string },
) =>
  call.post<{ isShipped: boolean }>('omsPort', 'OmsDnOmniManagement/Deliver', {
    billCode,
    soId,
    isHandSend,
    selfCode,
    stockId: ownStockId(),
  })
