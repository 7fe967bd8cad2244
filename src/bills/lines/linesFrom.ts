import { type PageAnswer } from '@/api'
import { pageFrom } from '@/components'
import type { BillLine } from './line'

/** A service's answer to a request for lines. The sums of the whole bill are beside them, directly or in `totalDto`. */
export type LinesAnswer<Sums> = (PageAnswer<BillLine> & { totalDto?: Sums | null }) | null | undefined

/** The lines and sums in such an answer, which leaves out what is empty. */
export const linesFrom = <Sums extends object>(
  answer: LinesAnswer<Sums>,
  { skipCount = 0, maxResultCount = 50 }: { skipCount?: number; maxResultCount?: number } = {},
) => ({
  ...pageFrom(answer, { skip: skipCount, take: maxResultCount }),
  totals: (answer?.totalDto ?? answer ?? {}) as Partial<Sums>,
})
