import { call, pictureUrl } from '@/api'
import { pageFrom, type PageOfRows } from '@/components'
import type { ListedGoods } from '../stock/listedGoods'
import { till } from '../sale/sale'

/** A promotion with the model by which its goods are listed. */
export interface ActivityGoods {
  activityId: number
  activityTypeId: number
  applyProductModel?: number
  exchapplyProductModel?: number
}

export interface ProductGroup {
  pgroupId: number
  pgroupName: string
  pgroupSeq: number
}

export interface GoodsFilter {
  group?: ProductGroup
  productCode?: string
  productName?: string
  isInventory?: boolean
}

/** Goods of a promotion: one colour and size, or a product whose size is still to be chosen. */
export interface ActivitySku extends ListedGoods {
  invQty?: number
  /** Such as hot or iced, once it was chosen. */
  productProperty?: string
}

/** 1: what the promotion is for; 2: what can be bought cheaper beside it. */
export type GoodsKind = 1 | 2

/** One page of a promotion's goods. */
export async function goodsOfActivity(
  { activityId, activityTypeId, applyProductModel }: ActivityGoods,
  kind: GoodsKind,
  filter: GoodsFilter,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
) {
  const { ouId, shopId } = till()
  const { group, productCode = '', productName = '', isInventory = false } = filter
  const answer = await call.post<Partial<PageOfRows<ActivitySku & { extraAmount?: number }>> | null>(
    'retailreport',
    `McNotifyRecordAppservice/${kind === 1 ? 'QueryProduct' : 'QueryExchProduct'}`,
    {
      ouId,
      shopId,
      activityTypeId,
      activityId,
      applyProductModel,
      pgroupId: group?.pgroupId ? [group.pgroupId] : [],
      pgroupSeq: group?.pgroupId ? [group.pgroupSeq] : [],
      productCode,
      productName,
      isInventory,
      routeName: 'POSCashRegister',
      maxResultCount: take,
      skipCount: skip,
    },
    { signal },
  )
  const page = pageFrom(answer, { skip, take })
  return {
    ...page,
    items: page.items.map(({ extraAmount, ...goods }): ActivitySku => ({
      ...goods,
      pictureUrl: pictureUrl(goods.pictureUrl),
      // Goods of a promotion are on sale already, and its service returns the year 1 as their date.
      listingDate: '',
      // The price in exchange has two names. Where neither says one, the promotion's own answer does.
      ...(kind === 2 && { payamount: Number(goods.payamount) || Number(extraAmount) || undefined }),
    })),
  }
}

/** The groups into which a promotion's goods are sorted. Not every kind has any. */
export async function groupsOfActivity({ activityId, activityTypeId }: ActivityGoods, kind: GoodsKind) {
  const hasGroups = kind === 1 ? [0, 1].includes(activityTypeId) : activityTypeId === 2
  return hasGroups
    ? ((await call.post<ProductGroup[] | null>('mcOuPrice', 'McNotifyRecordAppservice/QueryPgroup', {
        id: activityId,
        activityTypeId,
      })) ?? [])
    : []
}
