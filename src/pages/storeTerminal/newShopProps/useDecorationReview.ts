import { call, showError } from '@/api'
import { isKnownDate } from '@/common'
import { refreshSet } from '@/changes'
import { dialogs, toast, withLoading } from '@/platform'
import { kept } from '@/store'
import { reviewBody, type useRequest } from '@/storeTerminal'
import { contentStates, designStates, post, type Design } from './decoration'

/** The steps of the review of a new store. `isRead` first shows the user what has changed. */
export function useDecorationReview(
  { bill, opinion, open }: Pick<ReturnType<typeof useRequest>, 'bill' | 'opinion' | 'open'>,
  isRead: (action: string) => Promise<boolean>,
) {
  const { t } = bill

  /** One step of the review. Without an answer, the request itself shows the result. */
  async function act(right: string, action: () => Promise<unknown>, doneText: [string, string]) {
    if (!bill.can(right)) return
    try {
      await withLoading(t('loading', '加载中'), action)
      toast(t(...doneText))
      opinion.served()
    } catch (error) {
      showError(error)
    }
    refreshSet()
    await open()
  }
  const body = (checkResult: number, checkNote = '') =>
    reviewBody('storeDecorationReqOrder', bill.header, checkResult, checkNote)
  /** Asks for the reviewer's decision. The request can be rejected whatever has changed in it. */
  async function askForDecision() {
    const decision = await opinion.ask()
    return decision && (!decision.isPass || (await isRead(t('audit', '审核')))) ? decision : undefined
  }

  return {
    async sendCheck() {
      if (await isRead(t('Submit', '提交'))) await act('Send', () => post('Send', body(0)), ['TJCG', '提交成功'])
    },

    /** Reviews the content. If it doesn't pass, the request is returned to the store. */
    async checkContent() {
      const decision = await askForDecision()
      if (!decision) return
      const { isPass, text } = decision
      await act(
        'Audit',
        async () => {
          const review = body(0)
          await post('ReqContentCheck', {
            id: bill.id,
            checkStatus: isPass ? contentStates.passed : contentStates.rejected,
            checkOpinion: text,
            approvedBy: kept.userName.get(),
            approvedTime: review.checkTime,
          })
          if (!isPass) await post('AntiSend', body(1))
        },
        isPass ? ['94Passed', '已通过'] : ['ReplenishmentSheet5', '操作成功'],
      )
    },

    /** Returns whether a decision was made. */
    async checkDesign({ version, versionSeq }: Design) {
      const decision = await askForDecision()
      if (!decision) return false
      const { isPass, text } = decision
      await act(
        'Send',
        () =>
          post('ReqDesingAudit', {
            propMatReqId: Number(bill.id),
            version,
            versionSeq,
            status: isPass ? designStates.passed : designStates.rejected,
            rejectionReason: isPass ? '' : text,
            remark: '',
          }),
        isPass ? ['94Passed', '已通过'] : ['ReplenishmentSheet5', '操作成功'],
      )
      return true
    },

    async handleAudit() {
      if (bill.isModified) return toast(t('pleaseSaveFirst', '请先保存页面信息'))
      if (![bill.header.receiptDate, bill.header.openingDate].every(isKnownDate))
        return toast(t('storeDecorationLG9', '请添加期望收货日期和预计开业日期'))
      if (!bill.lines.length) return toast(t('notData', '暂无数据'))
      const decision = await askForDecision()
      if (!decision) return
      const { isPass, text } = decision
      await act(
        'Audit',
        () =>
          isPass
            ? post('Audit', body(1, text))
            : call.post('storeterminal', 'PostSaleOrder/UpdateRejectionReason', {
                id: Number(bill.id),
                rejectionReason: text,
              }),
        isPass ? ['AuditSuccess', '审核成功'] : ['StoreTerminalLaugale14', '驳回成功'],
      )
    },
    async handleAntiAudit() {
      if (await dialogs.confirm(t('sureAntiAudit', '确定要反审核吗？')))
        await act('AntiAudit', () => post('AntiAudit', { ...body(1), billCode: bill.header.billCode }), [
          'SettleUnAuditSuccess',
          '反审核成功',
        ])
    },
    async StopData() {
      const action = t('stopRequest', '终止')
      if ((await dialogs.destroy(t('sureStop', '终止后不能恢复，确定终止吗？'), action)) && (await isRead(action)))
        await act('Audit', () => post('Stop', body(4)), ['terminationSuccess', '终止成功'])
    },
  }
}
