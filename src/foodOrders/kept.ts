import { stored } from '@/platform'

/** An order whose taking was asked for, and whose papers aren't on their way yet. */
export interface OwedPapers {
  id: number
  billCode: string
  billDate: string
  counterId: number
  /** When its taking was asked for (ms). */
  askedAt?: number
  /** The back end has said so. Without it nobody knows yet. */
  isTaken?: boolean
}

export const owedPapers = stored<OwedPapers[]>('owedPapers', { in: 'large', until: 'removed' })
