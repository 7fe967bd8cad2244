import { serverTime } from '@/common'
import { call } from '@/api'
import { multiply } from '@/common/posArithmetic'
import { pageFrom, type PageOfRows } from '@/components'
import { events } from '@/platform'
import { initPOSCenterTimer } from '@/pos/counter'
import { till } from '@/pos/sale'

/** The counter's list of today. */
export interface DayRecord {
  id: number
  /** 0 open, 1 checked: once a day. */
  status: number
  qty: number
  amount: number
}

/** Goods of which only so many may be sold. */
export interface SoldOutLine {
  skuId: number
  productId: number
  productName: string
  specName?: string
  qty: number
  amount: number
  retailPrice: number
  soldoutType: number
}
export type Chosen = Pick<SoldOutLine, 'skuId' | 'productId' | 'retailPrice'> & Partial<SoldOutLine>

export const counter = () => {
  const { ouId, shopId, counterId } = till()
  return { ouId, shopId, counterId }
}

export const GetShopSoldoutInfo = () =>
  call.post<DayRecord | null>('retailPort', 'SdSoldout/GetShopSoldoutInfo', counter())

export async function GetProductList(
  recordId: number,
  {
    productName = '',
    skip = 0,
    take = 30,
    signal,
  }: { productName?: string; skip?: number; take?: number; signal?: AbortSignal },
): Promise<PageOfRows<SoldOutLine>> {
  const answer = await call.post<Partial<PageOfRows<SoldOutLine>>>(
    'retailPort',
    'SdSoldout/GetProductList',
    { maxResultCount: take, skipCount: skip, recordId, productName, productCode: '', skuId: 0, moduleId: 0 },
    { signal },
  )
  return pageFrom(answer, { skip, take })
}

/** Tells the till at once about each change, because it only requests sold-out goods if there are any. */
export async function changed(work: Promise<unknown>) {
  try {
    await work
  } finally {
    // Also without an answer: the change may have been made.
    events.emit('soldOutChanged')
    initPOSCenterTimer().catch(() => {})
  }
}

/** Why a quantity is invalid; nothing when it is valid. */
export function quantityFault(qty: string) {
  if (!qty) return ['InventoryQuantityRequired', '库存数量必填'] as const
  return /^(0|[1-9]\d*)$/.test(qty) ? undefined : (['InventoryQuantityMust', '库存数量必须为大于等于0的整数'] as const)
}

/** Gives all of them the same quantity. Those on the list already keep their line. */
export const setQuantity = (chosen: Chosen[], qty: string) =>
  changed(
    call.post('retailPort', 'SdSoldout/Create', {
      ...counter(),
      soldoutTime: serverTime().toISOString(),
      dtls: chosen.map(({ skuId, productId, retailPrice, soldoutType = 0 }) => ({
        recordId: 0,
        skuId,
        productId,
        qty,
        retailPrice,
        amount: multiply(Number(qty), retailPrice),
        soldoutType,
      })),
    }),
  )
