import { shallowReactive } from 'vue'
import type { Translate } from '@/api'
import { mayBeDone } from '@/changes'
import { patch, serverTime } from '@/common'
import { longestRequest } from '@/platform'
import { state } from '@/store'
import type { OpenService } from './kept'
import { onDisk } from '@/pos/sale'
import { servicePurse } from './servicePurse'
import { mustBeEnded, serviceHere, type ServiceName } from './unfinishedService'

interface Kind<Job> {
  name: ServiceName
  due: (job: Job) => number
  /** The text on a wallet's statement for refunded money, and the reason. */
  refundOf: string
  refundReason: (t: Translate) => string
}

/** The payment of a service, unless it is being refunded. */
export const payingOf = ({ payments }: Pick<OpenService, 'payments'>) => payments.find(({ goesBack }) => !goesBack)

/**
 * A service that is sold beside the goods, such as a top-up. A counter has only one at a time. It is paid at once, and done
 * after the payment.
 */
export function createService<Job extends object>({ name, due, ...refund }: Kind<Job>) {
  const emptyService = (): OpenService<Job> => ({ job: undefined, stage: 'paying', payments: [], trades: [] })
  const openService = shallowReactive(emptyService())
  /** Where the service was begun: another group may have signed in by the time it ends. */
  let storedService: ReturnType<typeof serviceHere> | undefined
  function keep() {
    storedService ??= serviceHere(name)
    storedService.set(openService.job && { ...openService, posLogin: state.posLogin ?? {} })
  }
  function setStage(stage: OpenService['stage']) {
    openService.stage = stage
    keep()
  }
  const mustBeFinished = () => mustBeEnded(openService)

  return {
    open: openService,
    purse: servicePurse(openService, () => (openService.job ? due(openService.job) : 0), keep, refund),
    mustBeFinished,
    setStage,
    begin(job: Job) {
      storedService = serviceHere(name)
      patch(openService, emptyService(), { job })
      keep()
    },
    /** Stores further details of the service's work. */
    note(more: Partial<Job>) {
      openService.job = { ...openService.job!, ...more }
      keep()
    },
    end() {
      patch(openService, emptyService())
      keep()
    },
    /**
     * Resumes the service that this counter had open when the app ended. If its work had been sent, it counts as
     * unanswered. After a restart, so does a service that was only paid, since a full disk may have lost its later
     * stages. A payment that is being refunded belongs to a service that was refused or given up.
     */
    restore() {
      const isRestart = !openService.job
      storedService = serviceHere(name)
      const keptService = storedService.get() as OpenService<Job> | undefined
      const mayBeOut =
        keptService?.stage === 'sent' || (isRestart && keptService?.stage === 'paying' && !!payingOf(keptService))
      patch(openService, emptyService(), keptService)
      if (mayBeOut) setStage('unanswered')
      return mustBeFinished()
    },
    /** The time (ms) in which the service may still be done, though nothing shows that it was. */
    mayStillCome: () => Math.max(0, (openService.sentAt ?? 0) + longestRequest - serverTime().getTime()),
    /** Does what was paid for. Returns nothing if nobody knows whether it was done. */
    async carryOut<Answer>(work: (job: Job) => Promise<Answer>): Promise<Answer | undefined> {
      openService.sentAt = serverTime().getTime()
      setStage('sent')
      await onDisk()
      try {
        return await work(openService.job!)
      } catch (error) {
        setStage(mayBeDone(error) ? 'unanswered' : 'paying')
        if (mayBeDone(error)) return undefined
        throw error
      }
    },
  }
}
export type Service<Job extends object> = ReturnType<typeof createService<Job>>
