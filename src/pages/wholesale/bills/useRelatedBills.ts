import { call, showError, useRights, type Text } from '@/api'
import type { Bill, Operation } from '@/bills/bill'
import { wantsEarlier } from '@/bills/list'
import { useDeletion } from '@/bills/review'
import { refreshSet, refreshStatus, useAttempt } from '@/changes'
import { navigateForPad } from '@/components'
import { billName, device, toast, withLoading } from '@/platform'
import { isMadeFrom, kinds, type SaleKey, type SaleKind } from './kinds'
import type { SaleHeader } from './saleHeader'
import type { SaleLine } from './saleLine'

interface Transfer {
  to: SaleKey
  text: Text
  url: string
  /** The query parameter that names the bill, for requests without a body. */
  query?: string
}

/** The bills that can be made of a bill, under the numbers that these actions have. */
const transferMap: Partial<Record<SaleKey, Transfer[]>> = {
  soldOrder: [
    { to: 'soldShipment', text: ['toShipment', '流转出货单'], url: 'SaleSo/Circulation' },
    {
      to: 'salesReturnOrder',
      text: ['toSaleReturn', '流转退货单'],
      url: 'SaleRto/CirculationSaleRto',
      query: 'saleSoId',
    },
  ],
  soldShipment: [{ to: 'soldOutStock', text: ['toSaleOutbound', '流转出库单'], url: 'SaleDn/Circulation' }],
  salesReturnOrder: [
    { to: 'soldReturnInStock', text: ['toSaleInbound', '流转退货入库单'], url: 'SaleRto/Circulation' },
  ],
}

/** The kinds of bills that belong to each kind, and the addresses that return them. */
const jointSearchMap: Record<SaleKey, [to: SaleKey, url: string][]> = {
  soldOrder: [
    ['soldShipment', 'SaleSo/GetJoinSaleDn'],
    ['soldOutStock', 'SaleSo/GetJoinInvDo'],
    ['salesReturnOrder', 'SaleRto/GetSaleRtoBySbill'],
  ],
  soldShipment: [
    ['soldOrder', 'SaleDn/GetJoinSaleSo'],
    ['soldOutStock', 'SaleDn/GetJoinInvDo'],
  ],
  soldOutStock: [['soldShipment', 'InvDoManagement/GetSaleExWarehouseOrder']],
  salesReturnOrder: [
    ['soldOrder', 'SaleRto/GetJoinSaleSo'],
    ['soldReturnInStock', 'SaleRto/GetJoinInvRtoInbound'],
  ],
  soldReturnInStock: [['salesReturnOrder', 'InvRtoInboundManagement/GetSaleExWarehouseOrder']],
  saleSoChange: [['soldShipment', 'SaleSo/GetJoinSaleDn']],
}

const nameOf = (key: SaleKey): Text => billName(kinds[key].pages.list)

/** A single bill opens directly, several in their list. A tablet always opens the list, with bills beside it. */
function openBills(to: SaleKey, ids: number[], how: 'to' | 'reset') {
  const { list, detail } = kinds[to].pages
  const url = device.isPad || ids.length > 1 ? `/${list}?ids=${ids.join(',')}` : `/${detail}?id=${ids[0]}`
  refreshStatus.remove()
  // A pane has its own stack of pages, so resetting it means opening it with this page.
  navigateForPad(how, { url, control: 'left' })
}

/** Makes the next bills from a bill, opens those that belong to it, and deletes it. */
export function useRelatedBills(kind: SaleKind, bill: Bill<SaleHeader>) {
  const { t } = bill
  // Most chains define no separate right for making the next bill, so only a refused right hides the button.
  const { isHidden } = useRights(kind.pageKey)

  async function findRelatedIds(to: SaleKey) {
    const [, url] = jointSearchMap[kind.pageKey].find(([other]) => other === to)!
    const service = url.startsWith('Inv') ? 'inventoryPort' : 'sale'
    return (await call.post<number[] | null>(service, url, { billCode: bill.header.billCode })) ?? []
  }

  /** A bill that is being made, and the related ones that existed before. */
  const transferring = useAttempt<{ to: SaleKey; known: number[] }, number>({
    name: () => `transfer:${kind.pageKey}:${bill.id}`,
    async find({ to, known }) {
      const id = (await findRelatedIds(to)).find((other) => !known.includes(other))
      return id ? { result: id } : 'missing'
    },
    refusesTwins: true,
    t,
    texts: { doing: ['TransferCenter', '流转中'] },
  })

  async function handleTransfer({ to, url, query }: Transfer) {
    const earlierOutcome = await transferring.settle()
    if (earlierOutcome === 'open') return
    if (earlierOutcome !== 'missing') {
      const isWanted = await wantsEarlier(earlierOutcome, t)
      if (isWanted) openBills(earlierOutcome.note.to, [earlierOutcome.result], 'reset')
      if (isWanted !== false) return
    }
    const outcome = await transferring.send(
      async () => ({ to, known: await findRelatedIds(to) }),
      async () => {
        const address = query ? `${url}?${query}=${bill.id}` : url
        const answer = await call.post<{ id: number } | null>('sale', address, query ? {} : { id: bill.id })
        if (!answer?.id) throw new Error('a new bill without a number')
        return answer.id
      },
    )
    if (!outcome) return
    refreshSet()
    openBills(to, [outcome.result], 'reset')
  }

  async function handleJointSearch(to: SaleKey) {
    try {
      const ids = await withLoading(t('JointSearching', '联查中'), () => findRelatedIds(to))
      if (ids.length) openBills(to, ids, 'to')
      else toast(t('noJoinedBills', '没有相关的{0}', t(...nameOf(to))))
    } catch (error) {
      showError(error)
    }
  }

  /** Whether anything is left for another bill. If the back end doesn't say, it decides when the bill is made. */
  const hasMore = () =>
    !!bill.searched ||
    bill.lines.length < bill.totalCount ||
    bill.lines.some((line: SaleLine) => kind.openOf?.(line) !== 0)

  const deletion = useDeletion(
    bill,
    () => call.delete(kind.service, `${kind.api}/Delete`, { id: bill.id }),
    () => {
      const isMine = Number(bill.header.createrId) === bill.scope.userId
      if (!isMine) toast(t('invCantDelete', '当前用户不是开单用户, 无法删除单据!'))
      return isMine
    },
  )

  const transfers = transferMap[kind.pageKey] ?? []
  /**
   * Whether the other kind is made from this one. A bill that was never in effect has no such bills; one that was ended
   * early (5, 6) keeps them.
   */
  const isLater = (other: SaleKey) => isMadeFrom(kinds[other], kind)
  return {
    /** The next bill to make, for the foot of one in effect. */
    next: transfers[0] && { text: () => t(...transfers[0].text), run: () => handleTransfer(transfers[0]) },
    mayTransfer: () => bill.status === 4 && !isHidden('Circulation') && hasMore(),
    operations: (): Operation[] => [
      ...transfers.slice(1).map((transfer) => ({
        text: t(...transfer.text),
        run: () => handleTransfer(transfer),
        isHidden: bill.status !== 4 || isHidden('Circulation'),
      })),
      ...jointSearchMap[kind.pageKey].map(([to]) => ({
        text: t('jointSearch', '联查{0}', t(...nameOf(to))),
        run: () => handleJointSearch(to),
        isHidden: !bill.id || (isLater(to) && Number(bill.status) < 4),
      })),
      deletion(),
    ],
  }
}
