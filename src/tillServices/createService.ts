import { shallowReactive } from 'vue'
import type { Translate } from '@/api'
import { mayBeDone } from '@/changes'
import { serverTime } from '@/common'
import { longestRequest } from '@/platform'
import { state } from '@/store'
import type { OpenService } from './kept'
import { onDisk } from '@/pos/sale'
import { servicePurse } from './servicePurse'
import { mustBeEnded, serviceHere, type ServiceName } from './unfinishedService'

interface Kind<Job> {
  name: ServiceName
  due: (job: Job) => number
  /** The text on a wallet's statement for money that comes back, and the reason. */
  refundOf: string
  refundReason: (t: Translate) => string
}

/** The payment that a service has, unless the buyer gets it back. */
export const payingOf = ({ payments }: Pick<OpenService, 'payments'>) => payments.find(({ goesBack }) => !goesBack)

/** Something that is sold beside the goods, such as a top-up: one at a time at a counter, paid at once and done after it. */
export function createService<Job extends object>({ name, due, ...refund }: Kind<Job>) {
  const none = (): OpenService<Job> => ({ job: undefined, stage: 'paying', payments: [], trades: [] })
  const open = shallowReactive(none())
  /** Where it was begun: its end may come when another group has signed in. */
  let own: ReturnType<typeof serviceHere> | undefined
  function keep() {
    own ??= serviceHere(name)
    own.set(open.job && { ...open, posLogin: state.posLogin ?? {} })
  }
  function setStage(stage: OpenService['stage']) {
    open.stage = stage
    keep()
  }
  const mustBeFinished = () => mustBeEnded(open)

  return {
    open,
    purse: servicePurse(open, () => (open.job ? due(open.job) : 0), keep, refund),
    mustBeFinished,
    setStage,
    begin(job: Job) {
      own = serviceHere(name)
      Object.assign(open, none(), { job })
      keep()
    },
    /** Writes down what was learnt about it. */
    note(more: Partial<Job>) {
      open.job = { ...open.job!, ...more }
      keep()
    },
    end() {
      Object.assign(open, none())
      keep()
    },
    /**
     * Takes up what this counter had open when the app ended. One that was on its way counts as unanswered, and after a restart
     * also one that was only paid: a full disk may have kept no more of it. A payment that goes back was refused its service.
     */
    restore() {
      const isRestart = !open.job
      own = serviceHere(name)
      const kept = own.get() as OpenService<Job> | undefined
      const mayBeOut = kept?.stage === 'sent' || (isRestart && kept?.stage === 'paying' && !!payingOf(kept))
      Object.assign(open, none(), kept)
      if (mayBeOut) setStage('unanswered')
      return mustBeFinished()
    },
    /** For so long (ms) it may still be done, though nothing shows that it was. */
    mayStillCome: () => Math.max(0, (open.sentAt ?? 0) + longestRequest - serverTime().getTime()),
    /** Does what was paid for. Answers nothing when nobody knows whether it was done. */
    async carryOut<Answer>(work: (job: Job) => Promise<Answer>): Promise<Answer | undefined> {
      open.sentAt = serverTime().getTime()
      setStage('sent')
      await onDisk()
      try {
        return await work(open.job!)
      } catch (error) {
        setStage(mayBeDone(error) ? 'unanswered' : 'paying')
        if (mayBeDone(error)) return undefined
        throw error
      }
    },
  }
}
export type Service<Job extends object> = ReturnType<typeof createService<Job>>
