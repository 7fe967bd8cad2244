import type { Ref } from 'vue'
import { ServerError } from '@/api'
import { chain } from '@/chain'
import { tellFailure } from '@/components'
import { useAnswer } from '@/reports/question'

export const systemFault = '系统错误,请稍后重试'

/**
 * What a section does when its figures can't be loaded: whether the old ones disappear, and when a message is shown in addition to
 * the section's own "加载失败": when the warehouse refuses, or only when the request itself fails.
 */
const failures = {
  /** Figures that are only shown together: those of one organisation, or a shop's categories. */
  figures: { clears: true, tells: 'always' },
  /** The role dashboards. */
  role: { clears: false, tells: 'faults' },
  /** Lists that can be sorted and filtered. */
  list: { clears: true, tells: 'faults' },
  /** The customer's card. */
  card: { clears: true, tells: 'never' },
  quiet: { clears: false, tells: 'never' },
} as const
export type Failure = keyof typeof failures

/** The warehouse has answered with a code that means failure. */
const isNo = (error: unknown) =>
  (error as ServerError)?.details !== undefined &&
  ((error as ServerError).details as { code?: unknown } | null)?.code !== undefined

/**
 * One section of a dashboard, which loads, fails and tries again by itself. It loads whenever `question` is replaced, and
 * drops the answer to an earlier question.
 */
export function useSection<Q extends object, Answer>(
  question: Readonly<Ref<Q>>,
  ask: (question: Q, signal: AbortSignal) => Promise<Answer>,
  failure: Failure = 'quiet',
) {
  const { clears, tells } = failures[failure]
  const section = useAnswer({ now: question }, ask, (error) => {
    if (clears) section.answer.value = undefined
    // Each section shows a lost connection: six messages about it would be too many.
    const isTold = error instanceof ServerError && (tells === 'always' || (tells === 'faults' && !isNo(error)))
    if (isTold) tellFailure(error, systemFault)
    else if (!(error instanceof ServerError)) console.warn('dashboard:', error)
  })
  return section
}
export type Section = Pick<ReturnType<typeof useSection>, 'loading' | 'failed' | 'retry'>

/** Asks the data warehouse for one section. Resolves to undefined when it has no data. */
export const askSection = async <Data>(
  path: string,
  fields: object,
  signal?: AbortSignal,
  { isTenants, mayLackCode }: { isTenants?: boolean; mayLackCode?: boolean } = {},
) =>
  (
    await chain(isTenants ? 'tenantsWarehouse' : 'warehouse').post<Data | undefined>(path, fields, {
      signal,
      quiet: true,
      mayLackCode,
    })
  ).data ?? undefined
