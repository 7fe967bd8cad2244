import type { Ref } from 'vue'
import { ServerError } from '@/api'
import { chain } from '@/chain'
import { tellFailure } from '@/components'
import { useAnswer } from '@/reports'

export const systemFault = '系统错误,请稍后重试'

/**
 * What a section does that gets no figures: whether what it showed goes, and when a message comes beside its own "加载失败":
 * at the warehouse's no, or only where the request itself has failed.
 */
const failures = {
  /** Figures of one organisation, or a store's penetration: none stands without the others. */
  figures: { clears: true, tells: 'always' },
  /** The role dashboards. */
  role: { clears: false, tells: 'faults' },
  /** Lists that are sorted and filtered. */
  list: { clears: true, tells: 'faults' },
  /** The customer's card. */
  card: { clears: true, tells: 'never' },
  quiet: { clears: false, tells: 'never' },
} as const
export type Failure = keyof typeof failures

/** The warehouse has answered, and its code is no yes. */
const isNo = (error: unknown) =>
  (error as ServerError)?.details !== undefined &&
  ((error as ServerError).details as { code?: unknown } | null)?.code !== undefined

/**
 * One section of a dashboard: it waits, fails and tries again by itself. It asks whenever `now` is replaced; an answer to what is
 * no longer asked is dropped.
 */
export function useSection<Q extends object, Answer>(
  now: Readonly<Ref<Q>>,
  ask: (question: Q, signal: AbortSignal) => Promise<Answer>,
  failure: Failure = 'quiet',
) {
  const { clears, tells } = failures[failure]
  const section = useAnswer({ now }, ask, (error) => {
    if (clears) section.answer.value = undefined
    // A lost connection is seen in each section; nobody needs six messages of it.
    const isTold = error instanceof ServerError && (tells === 'always' || (tells === 'faults' && !isNo(error)))
    if (isTold) tellFailure(error, systemFault)
    else if (!(error instanceof ServerError)) console.warn('dashboard:', error)
  })
  return section
}
export type Section = Pick<ReturnType<typeof useSection>, 'loading' | 'failed' | 'retry'>

/** Asks the data warehouse for one section. What it has nothing of is undefined. */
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
