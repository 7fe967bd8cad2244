import { useCirculation as useBillCirculation } from '@/bills/list'
import { circulationList } from './circulationList'

/** Turns requests into transfers. */
export const useCirculation = () =>
  useBillCirculation(circulationList, {
    url: 'InvMovereqManagement/Circulation',
    ouOf: (request) => request.ouId,
    questionOf: ({ billCode, outStockName, inStockName, qty }) => [
      'circulateThis',
      '把申请单 {0} 流转为调拨出库单？{1} → {2}，{3} 件',
      billCode,
      outStockName,
      inStockName,
      qty,
    ],
    page: 'pages/inv/transferOutOfStock/transferOutOfStockDetail',
    targetName: ['transferOutBill', '调拨出库单'],
  })
