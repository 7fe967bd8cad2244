/*
 * Declares the receipt pages below one base path, each with a dynamic import of its component; the
 * bill page gets no fixed title here.
 */
import { definePages } from '@/platform'

export default definePages('pages/inv/transferReceipt', {
  transferReceiptList: {
    load: () => import('./TransferReceiptList.vue'),
    style: { navigationBarTitleText: '调拨入库' },
    moduleCode: 'transferReceiptForShopTools',
  },
  transferReceiptModify: { load: () => import('./TransferReceiptBill.vue') },
  'transferReceiptQtyTips/transferReceiptQtyTips': {
    load: () => import('./QtyTipsPage.vue'),
    style: { navigationBarTitleText: '数量差异提示' },
  },
})
