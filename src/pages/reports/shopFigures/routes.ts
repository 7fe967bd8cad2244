import { definePages, type PageDefinition } from '@/platform'
import type { ShopPageName } from './records'

/** One page component shows six topics of a shop. */
const sideOf = (name: ShopPageName): PageDefinition[] =>
  definePages(`pages/BI/${name}`, { [name]: { load: () => import('./ShopPage.vue'), props: { name } } })

export default [
  ...(['totalSales', 'returnGoods', 'StoreEnergy', 'AmountCollected', 'SalesTarget', 'MemberSales'] as const).flatMap(
    sideOf,
  ),
  ...definePages('pages/BI', {
    'shopcommodity/shopcommodity': { load: () => import('./GoodsRanking.vue') },
    'Purchaseinventory/Purchaseinventory': { load: () => import('./InventoryPage.vue') },
  }),
]
