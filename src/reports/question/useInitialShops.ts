import { BlockedError } from '@/components'
import { usePage } from '@/platform'
import { useScope } from '@/store'
import { placeMissing } from '../whose/asker'
import { homePageDataXy, storeQueryCriteriaData, type Criteria } from '../whose/criteria'
import { placeOf, type ShopList } from '../whose/shops'
import { useAnswer } from './useAnswer'
import type { Organisation } from '../whose/useOrganisation'
import { useQuestion } from './useQuestion'

/** Finds the shops that a report begins with: those of the criteria page, of a dashboard's organisation, or the user's own. */
export function useInitialShops(list: ShopList) {
  const { query } = usePage()
  const { ouId, ouName } = useScope()
  const isBack = query.flag('isCome')
  const isFromHome = query.flag('isHomePage')
  if (!isBack && !isFromHome) homePageDataXy.set({ isHomePage: false })
  const home = isFromHome ? homePageDataXy.get() : undefined
  const question = useQuestion<Partial<Pick<Criteria, 'ouId' | 'ouName'>>>({})
  const beginning = useAnswer(question, async (chosenOu): Promise<Criteria> => {
    const missing = placeMissing()
    if (missing) throw new BlockedError(missing)
    const kept = isBack && !chosenOu.ouId && storeQueryCriteriaData.get()
    return kept || placeOf({ ouId: home?.ouId ?? ouId, ouName: home?.ouName ?? ouName, ...chosenOu }, list)
  })
  /** Begins with another organisation, which the user has chosen because the first one has no shops. */
  const choose = ({ id, ouName: name }: Organisation) => question.ask({ ouId: id, ouName: name })
  return { ...beginning, choose, isFromHome, hasCriteria: () => homePageDataXy.get()?.goWho !== 2 }
}
