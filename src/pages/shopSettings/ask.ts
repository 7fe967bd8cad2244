import { chain } from '@/chain'

/** Sends a request to the chain's settings service. */
export const askSettings = async <T>(path: string, query: object) =>
  (await chain('settings').get<T>(`/para/setting/${path}`, query, { router: 'quickSettings', quiet: true })).data
