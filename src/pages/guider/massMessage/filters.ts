import { allFansQuery, type MemberListQuery } from '@/guider/customers'
import { mailboxes } from '@/guider/messages'
import type { Condition } from '@/massMessages'

/** The present choice of the filters. */
export const readFilters = () => ({
  member: mailboxes.filterSelect.get(),
  texts: mailboxes.filterTexts.get() ?? [],
  fan: mailboxes.fansQFSelet.get(),
  tags: mailboxes.tagQFSelect.get() ?? [],
})
export type Filters = ReturnType<typeof readFilters>

const everybody: MemberListQuery = {
  onlyMember: false,
  svrEmployeeTypeId: 0,
  quickName: '',
  gradeList: [],
  tagList: [],
  birthStartTime: '',
  birthEndTime: '',
  sorting: '',
}

/** The queries of the four lists: all customers, members, fans, and those with certain tags. A search keeps the filters. */
export function conditionOf(
  selectIndex: number,
  text: string,
  { member, fan, tags }: Filters,
): Condition & { isMember: boolean | '' } {
  if (selectIndex === 1)
    return { isMember: true, memberCondition: { ...everybody, ...member, onlyMember: true, quickName: text } }
  if (selectIndex === 2) {
    const { sex = [], adAreaLevel2 = '', adAreaLevel3 = '', subscribeTimeBegin = '', subscribeTimeEnd = '' } = fan ?? {}
    return {
      isMember: false,
      fanCondition: {
        ...allFansQuery(),
        sex,
        adAreaLevel2,
        adAreaLevel3,
        subscribeTimeBegin,
        subscribeTimeEnd,
        searchTxt: text,
      },
    }
  }
  // Without a tag, the condition would mean everybody, so there is none.
  if (selectIndex === 3 && !tags.length) return { isMember: '' }
  return { isMember: '', memberCondition: { ...everybody, quickName: text, tagList: selectIndex === 3 ? tags : [] } }
}
