import { call } from '@/api'
import type { Bill } from '@/bills/bill'
import { useMaking } from '@/bills/list'
import { navigateForPad } from '@/components'
import { stockRequest, usePicks } from '@/select'
import { assumedCalls } from '../calls'
import type { BuyOutHeader } from './buyOutOrder'

/** Makes an allocation request from an effective order. The user picks the warehouse that the goods come from. */
export function useTransfer(bill: Bill<BuyOutHeader>) {
  const { t } = bill
  const make = useMaking({ t }, ['applicationForAllocation', '调拨申请单'])
  const mayTransfer = () => bill.status === 4 && bill.can('Circulation')

  async function transferData(stockId: unknown) {
    const { id: orderId, shopId, createdTime: preOutDate } = bill.header
    const body = { orderId, shopIds: [shopId], preOutDate, isOut: false, stockId, debounce: true }
    const made = await make(() => call.post<number>('mPlan', assumedCalls.buyOutCirculation, body))
    if (!made) return
    const url = `/pages/inv/applicationForAllocation/applicationForAllocationDetail?id=${made.result}`
    navigateForPad('to', { url, control: 'right' })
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
