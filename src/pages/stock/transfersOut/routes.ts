import { definePages } from '@/platform'

export default definePages('pages/inv/transferOutOfStock', {
  transferOutOfStockList: {
    load: () => import('./TransferOutList.vue'),
    style: { navigationBarTitleText: '调拨出库' },
    moduleCode: 'transferOutOfStockForShopTools',
    bill: {
      name: ['traOutReceipt', '调拨出库单'],
      detail: 'pages/inv/transferOutOfStock/transferOutOfStockDetail',
      toDo: { part: 'outStock', place: 2 },
    },
  },
  transferOutOfStockDetail: { load: () => import('./TransferOutBill.vue') },
  transferOutOfStockMore: {
    load: () => import('./TransferOutMore.vue'),
    style: { navigationBarTitleText: ['moreInformation', '更多信息'] },
  },
})
