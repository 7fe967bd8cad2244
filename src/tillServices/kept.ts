import { storedFamily } from '@/platform'
import type { OpenTrade, Payment } from '@/pos/sale'
import type { TillLogin } from '@/store'

/** A service between its confirmation and its end. */
export interface OpenService<Job = object> {
  /** The work that is done once the money is there. */
  job?: Job
  /** sent: no answer yet; unanswered: it may be done; missing: nothing shows that it was. */
  stage: 'paying' | 'sent' | 'unanswered' | 'missing'
  /** When the work was sent (ms). */
  sentAt?: number
  /** Where the till was signed in: its customer waits there. */
  posLogin?: TillLogin
  payments: Payment[]
  trades: OpenTrade[]
}

/** The services that a counter hasn't finished, by service and counter. */
export const openServices = storedFamily<OpenService>('service:', { in: 'large', until: 'removed' })
