import { billName } from '@/platform'
import type { PurchaseKey } from './kind'

/** The pages of one kind: its list, a bill, that bill's header, and where it is made from others. */
export function pagesOf({ pageKey }: { pageKey: PurchaseKey }) {
  const folder = `pages/supplyChain/${pageKey}`
  const adds = `Add${pageKey[0].toUpperCase()}${pageKey.slice(1)}Detail`
  return {
    list: `${folder}/${pageKey}List`,
    detail: `${folder}/${pageKey}Detail/${pageKey}Detail`,
    header: `${folder}/basicInformation/basicInformation`,
    source: `${folder}/${adds}/${adds}`,
  }
}

/** The name of this kind of bill. */
export const nameOf = (kind: { pageKey: PurchaseKey }) => billName(pagesOf(kind).list)
