import { definePages, type PageDefinition } from '@/platform'
import type { PurchaseKey } from '@/purchasing'

/** The same pages serve all purchase bills. An order is created from scratch, the others from an earlier bill. */
function pagesFor(kind: PurchaseKey, name: string, hasSource = true): PageDefinition[] {
  const adds = `Add${kind[0].toUpperCase()}${kind.slice(1)}Detail`
  return definePages(`pages/supplyChain/${kind}`, {
    [`${kind}List`]: {
      load: () => import('./PurchaseList.vue'),
      props: { kind },
      moduleCode: kind,
      bill: { name: [kind, name], detail: `pages/supplyChain/${kind}/${kind}Detail/${kind}Detail` },
    },
    [`${kind}Detail/${kind}Detail`]: { load: () => import('./PurchaseBill.vue'), props: { kind } },
    'basicInformation/basicInformation': { load: () => import('./PurchaseHeader.vue'), props: { kind } },
    ...(hasSource && { [`${adds}/${adds}`]: { load: () => import('./SourceBills.vue'), props: { kind } } }),
  })
}

export default [
  ...pagesFor('purchaseOrder', '采购订单', false),
  ...pagesFor('purchaseDelivery', '采购到货单'),
  ...pagesFor('purchaseStockIn', '采购入库单'),
  ...pagesFor('purchaseReturn', '采购退货单'),
  ...pagesFor('purchaseStockOut', '采购退货出库单'),
]
