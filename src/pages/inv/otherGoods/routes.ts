import { definePages, type PageDefinition } from '@/platform'

/** One pair of pages serves the four kinds; receipts have a third, which makes them of applications. */
function pagesOf(kind: string, source?: string): PageDefinition[] {
  return definePages(`pages/inv/${kind}`, {
    [`${kind}List`]: { load: () => import('./OtherList.vue'), props: { kind }, moduleCode: `${kind}ForShopTools` },
    [`${kind}Detail`]: { load: () => import('./OtherBill.vue'), props: { kind } },
    ...(source && { [`${kind}Creat`]: { load: () => import('./OtherCirculation.vue'), props: { kind: source } } }),
  })
}

export default [
  ...pagesOf('otherOutOfStockApply'),
  ...pagesOf('otherOuthousingReceipts', 'otherOutOfStockApply'),
  ...pagesOf('otherApplication'),
  ...pagesOf('otherWarehousingReceipts', 'otherApplication'),
]
