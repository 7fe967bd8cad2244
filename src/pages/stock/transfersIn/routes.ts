import { definePages } from '@/platform'

export default definePages('pages/inv/transferReceipt', {
  transferReceiptList: {
    load: () => import('./TransferReceiptList.vue'),
    style: { navigationBarTitleText: '调拨入库' },
    moduleCode: 'transferReceiptForShopTools',
    bill: {
      name: ['transferReceipt', '调拨入库单'],
      detail: 'pages/inv/transferReceipt/transferReceiptModify',
      toDo: { part: 'inStock', place: 2 },
    },
  },
  transferReceiptModify: { load: () => import('./TransferReceiptBill.vue') },
  'transferReceiptQtyTips/transferReceiptQtyTips': {
    load: () => import('./QtyTipsPage.vue'),
    style: { navigationBarTitleText: '数量差异提示' },
  },
})
