import { call, ServerError, showError, type Text, type Translate } from '@/api'
import { mayBeDone, useSeen, type Fact } from '@/changes'
import { toast, withLoading } from '@/platform'

interface Reviewed {
  succeeded?: boolean
  message?: string
}

/** The steps of a review. The right to a step has the same name. */
export type Step = 'Send' | 'AntiSend' | 'Audit' | 'AntiAudit'
export const steps: Record<Step, { to: number; text: Text; done: Text }> = {
  Send: { to: 1, text: ['Send', '送审'], done: ['TJCG', '提交成功'] },
  AntiSend: { to: 0, text: ['AntiSend', '反送审'], done: ['theReviewSuccess', '反送审成功'] },
  Audit: { to: 4, text: ['Audit', '审核'], done: ['AuditSuccess', '审核成功'] },
  AntiAudit: { to: 0, text: ['UnAudit', '反审核'], done: ['SettleUnAuditSuccess', '反审核成功'] },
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
  shown: Seen
  now: () => Promise<Seen | undefined>
  t: Translate
}

/**
 * Takes a record to its next step. Only the service's own success code counts. "old": the record has changed since it was shown,
 * or its state isn't known; the user has been informed and sees it again.
 */
export async function review({ service, step, body, shown, now, t }: Review): Promise<'done' | 'old' | 'failed'> {
  const { to, text } = steps[step]
  const action = t(...text)
  let isOut = false
  try {
    const there = await withLoading(action, now)
    // A colleague was faster.
    if (there?.status !== shown.status) {
      toast(t('billChanged', '单据已变化，请核对后再操作'))
      return 'old'
    }
    const seen = useSeen(({ facts }: Seen) => facts)
    seen.show(shown)
    const isPassed = step === 'Send' || step === 'Audit'
    if (isPassed && !(await seen.accepts(there, action, t))) return 'old'
    isOut = true
    const answer = await withLoading(action, () =>
      call.post<Reviewed | null>('settlementPort', `${service}/${step}`, body),
    )
    if (answer?.succeeded === true) return 'done'
    throw new ServerError(answer?.message || t('failedTo', '{0}失败', action), answer, answer ? 'refused' : 'unknown')
  } catch (error) {
    const isUnclear = isOut && mayBeDone(error)
    const there = isUnclear ? await withLoading(action, now).catch(() => undefined) : undefined
    if (there?.status === to) return 'done'
    showError(error)
    return isUnclear ? 'old' : 'failed'
  }
}
