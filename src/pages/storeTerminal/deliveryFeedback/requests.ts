import { call, ServerError, showError, withLists, type Translate } from '@/api'
import { orNothing } from '@/changes'
import { serverTime } from '@/common'
import { kept } from '@/store'
import { assumed } from '@/storeTerminal'
import type { Arrival, Feedback } from './feedback'

export interface RequestDocument {
  manualCode?: string
  billTypeId: number
  groupId: number
  shopId: number
}
export interface ArrivedGoods {
  skuId: number
  productName: string
  productCode: string
  specValueName?: string
  /** The printed motif. The same goods may be delivered with several motifs. */
  screenId?: number
  screenName?: string
  unitId_UnitName?: string
  inQty?: number
  qty?: number
}

export const path = (method: string) => `StSignedFeedback/${method}`

export const goodsOf = async (billCode?: string) =>
  (
    await orNothing(
      call.get<{ pagedResultDtoList?: { items: ArrivedGoods[] | null } }>(
        'inventoryPort',
        'InvOtherInManagement/GetOtherInForPrintByBillCode',
        { billCode },
      ),
      showError,
    )
  )?.pagedResultDtoList?.items ?? []

export const requestOf = ({ sBillNo }: Arrival) =>
  call.post<RequestDocument>('storeterminal', `PostSaleOrder/Get?DoCode=${encodeURIComponent(sBillNo)}`)

/** The feedback on the last arrival of a request. */
export async function lastFeedback({ sBillNo: sbillCode }: Arrival) {
  const found = await orNothing(call.get<Feedback | null>('storeterminal', path('GetInfo'), { sbillCode }))
  return found && withLists(found, 'attachList')
}

/**
 * The feedback on this arrival, if the last one for its request is about another part of it. The list shows that there
 * is feedback, but may not contain all of it.
 */
export async function listedFeedback({ ouId, invCode }: Arrival) {
  const reply = await orNothing(
    call.post<{ items: Feedback[] | null }>('storeterminal', path('GetSignedList'), {
      routeName: 'signForFeedback',
      ouIds: [ouId],
      shopIds: [],
      stockIds: [],
      outStockBillCode: [],
      billNo: invCode,
      checkStatusLst: [0, 1, 2, 3, 4],
      SkipCount: 0,
      MaxResultCount: 10,
    }),
  )
  const listed = reply?.items?.find((one) => one.invCode === invCode)
  return listed && { ...listed, isApart: !assumed.isWholeFeedback(listed) }
}

/** Stores a user's feedback on an arrival, with the request that it belongs to. */
export async function saveFeedback(
  method: 'CreateOrder' | 'UpdateOrder',
  { id, feedback, signedStatus, attachList }: Feedback,
  { ouId, saleDnCode, sBillNo: sbillCode, inQty, invCode, waybillCode }: Arrival,
  { manualCode = '', billTypeId: sbillTypeId, groupId, shopId }: RequestDocument,
  t: Translate,
) {
  const { errorCode, errorMsg } = await call.post<{ errorCode: number; errorMsg?: string }>(
    'storeterminal',
    path(method),
    {
      id,
      manualCode,
      sbillTypeId,
      groupId,
      shopId,
      ouId,
      saleDnCode,
      sbillCode,
      inQty,
      invCode,
      waybillCode,
      applicant: kept.userName.get(),
      feedback,
      signedStatus,
      attachList,
      checker: '',
      checkStatus: 0,
      checkTime: serverTime(),
      billCode: '',
    },
  )
  if (errorCode) throw new ServerError(errorMsg || t('operationFailed', '操作失败'))
  return true
}
