import { call, ServerError, showError, type Text, type Translate } from '@/api'
import { mayBeDone, useSeen, type Fact } from '@/changes'
import { toast, withLoading } from '@/platform'

interface Reviewed {
  succeeded?: boolean
  message?: string
}

/** The steps of a review. The right to a step has the same name. */
export type Step = 'Send' | 'AntiSend' | 'Audit' | 'AntiAudit'
export const steps: Record<Step, { newStatus: number; text: Text; doneText: Text }> = {
  Send: { newStatus: 1, text: ['Send', '送审'], doneText: ['TJCG', '提交成功'] },
  AntiSend: { newStatus: 0, text: ['AntiSend', '反送审'], doneText: ['theReviewSuccess', '反送审成功'] },
  Audit: { newStatus: 4, text: ['Audit', '审核'], doneText: ['AuditSuccess', '审核成功'] },
  AntiAudit: { newStatus: 0, text: ['UnAudit', '反审核'], doneText: ['SettleUnAuditSuccess', '反审核成功'] },
}

/** A record's status and everything that its page shows, so that nobody sends or approves what they haven't read. */
interface Seen {
  status: number
  facts: Fact[]
}
interface Review {
  service: string
  step: Step
  body: object
  shownRecord: Seen
  load: () => Promise<Seen | undefined>
  t: Translate
}

/**
 * Takes a record to its next step. Only the service's own success code counts. "old": the record has changed since it was shown,
 * or its state isn't known; the user has been informed and sees it again.
 */
export async function review({
  service,
  step,
  body,
  shownRecord,
  load,
  t,
}: Review): Promise<'done' | 'old' | 'failed'> {
  const { newStatus, text } = steps[step]
  const action = t(...text)
  let isSent = false
  try {
    const currentRecord = await withLoading(action, load)
    // A colleague was faster.
    if (currentRecord?.status !== shownRecord.status) {
      toast(t('billChanged', '单据已变化，请核对后再操作'))
      return 'old'
    }
    const seen = useSeen(({ facts }: Seen) => facts)
    seen.show(shownRecord)
    const isPassed = step === 'Send' || step === 'Audit'
    if (isPassed && !(await seen.accepts(currentRecord, action, t))) return 'old'
    isSent = true
    const answer = await withLoading(action, () =>
      call.post<Reviewed | null>('settlementPort', `${service}/${step}`, body),
    )
    if (answer?.succeeded === true) return 'done'
    throw new ServerError(answer?.message || t('failedTo', '{0}失败', action), answer, answer ? 'refused' : 'unknown')
  } catch (error) {
    const isUnclear = isSent && mayBeDone(error)
    const currentRecord = isUnclear ? await withLoading(action, load).catch(() => undefined) : undefined
    if (currentRecord?.status === newStatus) return 'done'
    showError(error)
    return isUnclear ? 'old' : 'failed'
  }
}
