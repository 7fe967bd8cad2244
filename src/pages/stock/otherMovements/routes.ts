import { definePages, type PageBill, type PageDefinition } from '@/platform'

/** One pair of pages serves all four kinds. Receipts have a third page, which makes them from applications. */
function pagesOf(kind: string, bill: PageBill, source?: string): PageDefinition[] {
  return definePages(`pages/inv/${kind}`, {
    [`${kind}List`]: {
      load: () => import('./OtherList.vue'),
      props: { kind },
      moduleCode: `${kind}ForShopTools`,
      bill: { ...bill, detail: `pages/inv/${kind}/${kind}Detail` },
    },
    [`${kind}Detail`]: { load: () => import('./OtherBill.vue'), props: { kind } },
    ...(source && { [`${kind}Creat`]: { load: () => import('./OtherCirculation.vue'), props: { kind: source } } }),
  })
}

export default [
  ...pagesOf('otherOutOfStockApply', {
    name: ['OtherOutboundApplication', '其它出库申请单'],
    toDo: { part: 'outStock', place: 1 },
  }),
  ...pagesOf(
    'otherOuthousingReceipts',
    { name: ['otherOuthousingReceipts', '其它出库单'], toDo: { part: 'outStock', place: 3 } },
    'otherOutOfStockApply',
  ),
  ...pagesOf('otherApplication', {
    name: ['OtherInboundApplication', '其它入库申请单'],
    toDo: { part: 'inStock', place: 1 },
  }),
  ...pagesOf(
    'otherWarehousingReceipts',
    { name: ['otherWarehousingReceipts', '其它入库单'], toDo: { part: 'inStock', place: 3 } },
    'otherApplication',
  ),
  ...definePages('pages/inv/billHeader', {
    billHeader: {
      load: () => import('./HeaderPage.vue'),
      style: { navigationBarTitleText: ['moreInformation', '更多信息'] },
    },
  }),
]
