import { store } from './connection'
import { ensureTable } from './migration'
import { selectInformation } from './SQlite'
import { completeRow, equality, insert } from './statements'

/** One scan of a code. The same code at another time is another piece. */
export interface CountedScan {
  /** The name under which its page stores the codes that wait. */
  page: string
  code: string
  at: number
}

/** Belongs in the transaction that stores the count, so that the next window knows which stored codes are in it. */
export const noteScans = (scans: readonly CountedScan[]) =>
  scans.map((scan) => insert('countedScan', completeRow('countedScan', scan)))

/** The scans of a page that are in its stored counts. */
export const countedScans = (page: string) => ({
  outlivePage: true as const,
  includes: async ({ code, at }: Omit<CountedScan, 'page'>) =>
    (await selectInformation('countedScan', { page, at, code })).length > 0,
  /** Forgets the scans up to `until`. To be called once no code from before that time is stored as waiting. */
  async forget(until: number) {
    await ensureTable('countedScan')
    const { sql, values } = equality('countedScan', { page })
    await store([{ sql: `DELETE FROM countedScan${sql} AND at <= ?`, values: [...values, String(until)] }])
  },
})
