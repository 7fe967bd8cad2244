import { definePages, type PageDefinition } from '@/platform'
import type { PurchaseKey } from '@/purchasing'

/** One set of pages serves all purchase bills. An order is made of nothing; the others come from the bill before them. */
function pagesFor(kind: PurchaseKey, hasSource = true): PageDefinition[] {
  const adds = `Add${kind[0].toUpperCase()}${kind.slice(1)}Detail`
  return definePages(`pages/supplyChain/${kind}`, {
    [`${kind}List`]: { load: () => import('./PurchaseList.vue'), props: { kind }, moduleCode: kind },
    [`${kind}Detail/${kind}Detail`]: { load: () => import('./PurchaseBill.vue'), props: { kind } },
    'basicInformation/basicInformation': { load: () => import('./PurchaseHeader.vue'), props: { kind } },
    ...(hasSource && { [`${adds}/${adds}`]: { load: () => import('./SourceBills.vue'), props: { kind } } }),
  })
}

export default [
  ...pagesFor('purchaseOrder', false),
  ...pagesFor('purchaseDelivery'),
  ...pagesFor('purchaseStockIn'),
  ...pagesFor('purchaseReturn'),
  ...pagesFor('purchaseStockOut'),
]
