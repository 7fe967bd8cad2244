import { call, showError, type Text } from '@/api'
import { fewWithoutQty, hasWarehouse, linesToName, useReview, type ReviewEvent } from '@/bills/review'
import { dialogs, toast, withLoading } from '@/platform'
import type { Doubt, Excess } from './kind'
import { path } from './purchaseBill'
import { excessTips, priceTips, stockTips, withNames } from './tips'
import type { Purchase } from './usePurchase'

interface Reply {
  isSuccess: boolean
  result?: string
  [list: string]: unknown
}

const replyOf = (reply: unknown) => (reply as Reply[] | null)?.[0]

/** Sends and audits the bill, and takes both back. The answer may object, and the user may insist. */
export function usePurchaseReview({ bill, kind, askUser, mayGoOut, goMore }: Purchase) {
  const { t } = bill
  const { review } = kind
  const questions: Partial<Record<ReviewEvent, Text>> = {
    ...(review.asksToSend && { send: ['ConfirmSubmissionSend', '确认进行送审?'] }),
    antiSend: ['ConfirmReverseSubmissionApproval', '确认进行反送审?'],
    audit: ['ConfirmReview', '确认进行审核?'],
    antiAudit: ['ConfirmDeApprove', '确认进行反审核?'],
    retrieval: kind.isReturn ? ['ConfirmRetrieve', '确认进行取回？'] : ['ConfirmFetch', '确认进行取回?'],
  }

  async function mayAudit() {
    try {
      const request = {
        ouId: bill.header.purchaseOuId,
        id: bill.id,
        moduleUrl: kind.pageKey,
        checkResult: 1,
        checkNote: '',
        createdBy: bill.header.createrId,
      }
      const { succeeded, message } = await withLoading(t('examining', '正在审核'), () =>
        call.post<{ succeeded: boolean; message?: string }>('audit', 'Audit/CheckAuditPermission', request),
      )
      if (!succeeded) toast(message || t('noRightToAudit', '您没有审核权限'))
      return succeeded
    } catch (error) {
      showError(error)
      return false
    }
  }

  /** Asks whether the user really means these rows. Otherwise the user has to correct them. */
  async function isSure({ kind: doubtKind }: Doubt, rows: Excess) {
    if (doubtKind === 'zero') {
      return dialogs.confirm({
        title: t('Tips', '提示'),
        confirmText: t('goToSendCheck', '继续送审'),
        // The text from the pack may have `{}` in place of `{0}`.
        content:
          t('InputTips305', '本单有{0}个条码的入库数量为0，是否继续送审并删除数量为0的条码？', rows.length).replace(
            '{}',
            String(rows.length),
          ) + (await fewWithoutQty(rows.map(String), bill)),
      })
    }
    const namedRows = withNames(rows, await linesToName(bill))
    const tips = {
      price: () => priceTips(t, namedRows, bill.priceOrMask),
      quantity: () => excessTips(t, namedRows),
      stock: () => stockTips(t, namedRows, bill.parameters.values),
    }
    const answer = await askUser(tips[doubtKind]())
    return answer?.operateType === 'continue'
  }

  const urls = {
    send: 'Send',
    antiSend: 'AntiSend',
    audit: review.audit,
    antiAudit: 'AntiAudit',
    retrieval: 'Retrieval',
  }
  return useReview(bill, {
    urls: Object.fromEntries(Object.entries(urls).map(([event, method]) => [event, path(kind, method)])),
    hasAuditDialog: false,
    async before(event) {
      if (event === 'send' && !mayGoOut()) return false
      if (event === 'send' && kind.save.checks.includes('stock') && !hasWarehouse(bill)) {
        // This page has no field for the warehouse.
        if (bill.isModifiable) void goMore()
        return false
      }
      const question = questions[event]
      if (question && !(await dialogs.confirm({ title: t('Tips', '提示'), content: t(...question) }))) return false
      return event !== 'audit' || !review.asksForRight || mayAudit()
    },
    body(event, { checkTime, ...request }) {
      const flags = Object.fromEntries((review.flags[event] ?? []).map((flag) => [flag, false]))
      return {
        ...flags,
        ...(['antiSend', 'audit', 'antiAudit'].includes(event) && { billCode: '', checkTime }),
        ...request,
      }
    },
    after(event, reply) {
      if (!review.saysDone || !replyOf(reply)) return
      if (event === 'send') toast(t('submittedSuccessfully', '送审成功'))
      if (event === 'audit') toast(replyOf(reply)?.result || t('AuditSuccess', '审核成功'))
    },
    doubt(_event, reply) {
      const answer = replyOf(reply)
      if (!answer || (answer.isSuccess && !review.asksAnyway)) return undefined
      const doubt = review.doubts.find(({ field }) => (answer[field] as Excess | undefined)?.length)
      if (doubt)
        return async () =>
          (await isSure(doubt, answer[doubt.field] as Excess)) && doubt.flag ? { [doubt.flag]: true } : undefined
      return answer.isSuccess ? undefined : async () => void toast(answer.result || t('failed', '操作失败'))
    },
  })
}
