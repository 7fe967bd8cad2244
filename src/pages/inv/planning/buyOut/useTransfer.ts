import { call, isUnanswered, showError } from '@/api'
import { circulationUnanswered, type Bill } from '@/bills'
import { navigateForPad } from '@/components'
import { withLoading } from '@/platform'
import { stockRequest, usePicks } from '@/select'
import type { BuyOutHeader } from './buyOutOrder'

/** An order in effect becomes an allocation request: the user picks the warehouse that the goods come from. */
export function useTransfer(bill: Bill<BuyOutHeader>) {
  const { t } = bill
  const mayTransfer = () => bill.status === 4 && bill.can('Circulation')

  async function transferData(stockId: unknown) {
    const { id: orderId, shopId, createdTime: preOutDate } = bill.header
    try {
      const id = await withLoading(t('TransferCenter', '流转中'), () =>
        call.post<number>('mPlan', 'BuyOutOrder/Circulation', {
          orderId,
          shopIds: [shopId],
          preOutDate,
          isOut: false,
          stockId,
          debounce: true,
        }),
      )
      navigateForPad('to', {
        url: `/pages/inv/applicationForAllocation/applicationForAllocationDetail?id=${id}`,
        control: 'right',
      })
    } catch (error) {
      showError(error)
      if (isUnanswered(error)) await circulationUnanswered({ t }, ['applicationForAllocation', '调拨申请单'])
    }
  }

  const { pick } = usePicks({ transferStock: ([stock]) => transferData(stock.id) })
  return {
    mayTransfer,
    pickStock: () =>
      mayTransfer() &&
      pick(
        stockRequest(
          'transferStock',
          { RouteName: 'buyOutBill', OuId: bill.header.ouId, OuIdList: [], SearchKey: '', stockTypeId: 0 },
          { title: '选调出仓库', titleLangKey: 'transferStockName' },
        ),
      ),
  }
}
