import type { Bill } from '@/bills/bill'
import { useGoods as useBillGoods, type AskUser } from '@/bills/goods'
import { CHECK_SD0086 } from '@/bills/review'
import { askLines, billType, withQty, type RequestHeader } from './request'

const pageKey = 'applicationForAllocationDetail'

/** How goods get onto a request: by hand or by scan. */
export const useGoods = (bill: Bill<RequestHeader>, askUser: AskUser) =>
  useBillGoods(bill, askUser, {
    billType,
    withQty,
    place: () => ({ ouId: bill.header.outOuId, stockId: bill.header.outStockId }),
    stockCheck: { url: 'InvMovereqManagement/CheckStock' },
    gate: () => CHECK_SD0086(bill.header.inOuId),
    async linesOf(code, isBarcode) {
      const question = isBarcode
        ? { skuOrBarcode: code, maxResultCount: 99 }
        : { productOrSku: code, maxResultCount: 999 }
      return (await askLines({ id: bill.id, ...question })).items
    },
    addDetail() {
      const { id, outOuId, outStockId, inOuId, inStockId, brandId = 0 } = bill.header
      return {
        isPassBatchAndUniqueVerify: true,
        pageKey,
        httpParams: {
          id,
          outOuId,
          outStockId,
          inOuId,
          inStockId,
          productCode: '',
          billType,
          isCheckIsCombine: true,
          isCheckIsServiceCategory: true,
          brandId,
        },
      }
    },
    scanPage: () => ({
      inventoryStatus: [1, 2, 3, 4],
      outOuId: bill.header.outOuId,
      inOuId: bill.header.inOuId,
      pageKey,
      brandCheckId: bill.header.brandId || '',
    }),
  })
