import { chain } from '@/chain'

/** Asks the chain how its shops are run. */
export const askSettings = async <T>(path: string, query: object) =>
  (await chain('settings').get<T>(`/para/setting/${path}`, query, { router: 'quickSettings', quiet: true })).data
