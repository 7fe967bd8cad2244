import { call, ServerError, showError } from '@/api'
import { useMaking, type Operation } from '@/bills'
import { dialogs, pageAddress, toast, usePage, withLoading } from '@/platform'
import type { JointQuery } from './kind'
import { kindOf } from './kinds'
import { nameOf, pagesOf } from './pagesOf'
import { path } from './purchaseBill'
import type { Purchase } from './usePurchase'

/** The bills before and after this one, and the step to the next. */
export function useNeighbours({ bill, kind }: Purchase) {
  const { stack } = usePage()
  const { t } = bill
  const make = useMaking({ t }, nameOf(kind.circulates ? kindOf(kind.circulates) : kind))

  async function associative({ method, of, none, namesSource }: JointQuery) {
    const { billCode, purchaseOuId: ouId } = bill.header
    try {
      const found = await withLoading(t('loading', '加载中'), () =>
        call.post<{ id: number; billCode: string }[]>(kind.service, path(kind, method), { billCode, ouId }),
      )
      const pages = pagesOf({ pageKey: of })
      if (!found?.length) return toast(t(...none))
      if (found.length === 1) return await stack.open(pageAddress(pages.detail, { id: found[0].id }))
      const billCodeList = found.map((other) => other.billCode).join(',')
      await stack.open(pageAddress(pages.list, { billCodeList, ...(namesSource && { sbillNo: billCode }) }))
    } catch (error) {
      showError(error)
    }
  }

  async function circulate() {
    const next = kindOf(kind.circulates!)
    if (
      !(await dialogs.confirm({
        title: t('Tips', '提示'),
        content: t('ConfirmForCirculation', '确认进行流转?'),
        confirmText: t('Circulation', '流转'),
      }))
    )
      return
    const asked = { id: bill.id, type: 0, debounce: true }
    const made = await make(async () => {
      type Answer = { isSuccess: boolean; id: number; result?: string }
      const answer = await call.post<Answer>(kind.service, path(kind, 'Circulation'), asked)
      if (!answer.isSuccess) throw new ServerError(answer.result || t('failed', '操作失败'))
      return answer.id
    })
    if (!made) return
    await stack.open(pageAddress(pagesOf(next).detail, { id: made.result }))
    toast(t('transferSuccess', '流转成功'))
  }

  return {
    circulate,
    mayCirculate: () => !!kind.circulates && bill.status === 4 && bill.can('Circulation'),
    jointQueries: (): Operation[] =>
      kind.joint.map((query) => ({ text: t(...query.text), run: () => associative(query), isHidden: !bill.id })),
  }
}
