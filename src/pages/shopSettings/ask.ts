import { chain } from '@/chain'

/** Asks the chain's settings service, whose answers may lack the gateway's code. */
export const askSettings = async <T>(path: string, query: object) =>
  (
    await chain('settings').get<T>(`/para/setting/${path}`, query, {
      router: 'quickSettings',
      quiet: true,
      mayLackCode: true,
    })
  ).data
