import { stored } from '@/platform'

/** An order that was to be accepted, and whose papers haven't been passed to the printers. */
export interface OwedPapers {
  id: number
  billCode: string
  billDate: string
  counterId: number
  /** When the request to accept it was sent (ms). */
  askedAt?: number
  /** The back end has confirmed it. Without this the outcome is unknown. */
  isTaken?: boolean
  /** An earlier request to accept it got no answer. */
  wasTried?: boolean
}

export const owedPapers = stored<OwedPapers[]>('owedPapers', { in: 'large', until: 'removed' })
