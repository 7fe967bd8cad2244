import { call, ServerError, showError } from '@/api'
import type { Operation } from '@/bills/bill'
import { wantsEarlier } from '@/bills/list'
import { refreshSet, useAttempt } from '@/changes'
import { dialogs, pageAddress, toast, usePage, withLoading } from '@/platform'
import type { JointQuery } from './kind'
import { pagesOf } from './pagesOf'
import { path } from './purchaseBill'
import type { Purchase } from './usePurchase'

/** Opens the bills that belong to this one, and makes the next one. */
export function useNeighbours({ bill, kind }: Purchase) {
  const { stack } = usePage()
  const { t } = bill

  const loadJointBills = ({ method }: JointQuery) =>
    call.post<{ id: number; billCode: string }[] | null>(kind.service, path(kind, method), {
      billCode: bill.header.billCode,
      ouId: bill.header.purchaseOuId,
    })

  async function associative(query: JointQuery) {
    const { pageKey, noneText, namesSource } = query
    try {
      const jointBills = await withLoading(t('loading', '加载中'), () => loadJointBills(query))
      const pages = pagesOf({ pageKey })
      if (!jointBills?.length) return toast(t(...noneText))
      if (jointBills.length === 1) return await stack.open(pageAddress(pages.detail, { id: jointBills[0].id }))
      const billCodeList = jointBills.map((other) => other.billCode).join(',')
      await stack.open(pageAddress(pages.list, { billCodeList, ...(namesSource && { sbillNo: bill.header.billCode }) }))
    } catch (error) {
      showError(error)
    }
  }

  const nextQuery = kind.joint.find(({ pageKey }) => pageKey === kind.circulates)
  const idsOfNext = async () => ((await loadJointBills(nextQuery!)) ?? []).map(({ id }) => id)
  /** Makes the next bill. After a lost answer, it is the one that didn't exist before. */
  const attempt = useAttempt<{ known: number[] }, number>({
    name: () => `circulation:${kind.pageKey}:${bill.id}`,
    async find({ known }) {
      const id = (await idsOfNext()).find((other) => !known.includes(other))
      return id ? { result: id } : 'missing'
    },
    t,
    texts: { doing: ['TransferCenter', '流转中'] },
  })

  async function makeNextBill() {
    const earlierOutcome = await attempt.settle()
    if (earlierOutcome === 'open') return undefined
    if (earlierOutcome !== 'missing') {
      const isWanted = await wantsEarlier(earlierOutcome, t)
      if (isWanted !== false) return isWanted && earlierOutcome
    }
    return attempt.send(
      async () => ({ known: await idsOfNext() }),
      async () => {
        type Answer = { isSuccess: boolean; id: number; result?: string }
        const request = { id: bill.id, type: 0, debounce: true }
        const answer = await call.post<Answer>(kind.service, path(kind, 'Circulation'), request)
        if (!answer.isSuccess) throw new ServerError(answer.result || t('failed', '操作失败'))
        return answer.id
      },
    )
  }

  async function circulate() {
    if (
      !(await dialogs.confirm({
        title: t('Tips', '提示'),
        content: t('ConfirmForCirculation', '确认进行流转?'),
        confirmText: t('Circulation', '流转'),
      }))
    )
      return
    const outcome = await makeNextBill()
    if (!outcome) return
    refreshSet()
    await stack.open(pageAddress(pagesOf({ pageKey: kind.circulates! }).detail, { id: outcome.result }))
    toast(t('transferSuccess', '流转成功'))
  }

  return {
    circulate,
    mayCirculate: () => !!kind.circulates && bill.status === 4 && bill.can('Circulation'),
    jointQueries: (): Operation[] =>
      kind.joint.map((query) => ({ text: t(...query.text), run: () => associative(query), isHidden: !bill.id })),
  }
}
