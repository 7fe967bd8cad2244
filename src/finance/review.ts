import { call, once, ServerError, type Text, type Translate } from '@/api'
import { toast } from '@/platform'

interface Reviewed {
  succeeded?: boolean
  message?: string
}

/** What can be done with a record that is reviewed. The right has the step's name. */
export type Step = 'Send' | 'AntiSend' | 'Audit' | 'AntiAudit'
export const steps: Record<Step, { to: number; text: Text; done: Text }> = {
  Send: { to: 1, text: ['Send', '送审'], done: ['TJCG', '提交成功'] },
  AntiSend: { to: 0, text: ['AntiSend', '反送审'], done: ['theReviewSuccess', '反送审成功'] },
  Audit: { to: 4, text: ['Audit', '审核'], done: ['AuditSuccess', '审核成功'] },
  AntiAudit: { to: 0, text: ['UnAudit', '反审核'], done: ['SettleUnAuditSuccess', '反审核成功'] },
}

/** What a record comes to, where money is decided on by its review. */
interface Seen {
  status: number
  amount?: number
}
interface Review {
  service: string
  step: Step
  body: object
  /** As its user sees it: a step that a colleague has taken meanwhile isn't taken again, nor an amount approved that nobody has read. */
  shown: Seen
  now: () => Promise<Seen | undefined>
  t: Translate
}

/** Takes a record one step on. Only the service's own yes counts. "old": it isn't as it was shown; the user has been told. */
export async function review({ service, step, body, shown, now, t }: Review): Promise<'done' | 'old' | 'failed'> {
  const { to, text } = steps[step]
  const deed = t(...text)
  let isOld = false
  const isDone = await once(
    deed,
    async () => {
      const there = await now()
      isOld = there?.status !== shown.status || there.amount !== shown.amount
      if (isOld) return
      const answer = await call.post<Reviewed | null>('settlementPort', `${service}/${step}`, body)
      if (answer?.succeeded !== true)
        throw new ServerError(answer?.message || t('failedTo', '{0}失败', deed), answer, answer ? 'refused' : 'unknown')
    },
    async () => (await now())?.status === to,
  )
  if (isOld) toast(t('changedMeanwhile', '单据已变化，请核对后再操作'))
  return isOld ? 'old' : isDone ? 'done' : 'failed'
}
