import { usePage } from '@/platform'
import { useScope } from '@/store'
import { homePageDataXy, storeQueryCriteriaData, type Criteria } from './criteria'
import { placeOf, type ShopList } from './shops'
import { useAnswer } from './useAnswer'
import { useQuestion } from './useQuestion'

/** Whose sales a report begins with: as its criteria page says, those of a dashboard's organisation, or of the user's own. */
export function useBeginning(list: ShopList) {
  const { query } = usePage()
  const { ouId, ouName } = useScope()
  const isBack = query.flag('isCome')
  const isFromHome = query.flag('isHomePage')
  if (!isBack && !isFromHome) homePageDataXy.set({ isHomePage: false })
  const home = isFromHome ? homePageDataXy.get() : undefined
  const beginning = useAnswer(useQuestion({}), async (): Promise<Criteria> => {
    const kept = isBack && storeQueryCriteriaData.get()
    return kept || placeOf({ ouId: home?.ouId ?? ouId, ouName: home?.ouName ?? ouName }, list)
  })
  return { ...beginning, isFromHome, hasCriteria: () => homePageDataXy.get()?.goWho !== 2 }
}
