import { call } from '@/api'

export interface MemberTag {
  id: number
  tagName: string
}
export interface TagGroupRow {
  tagGroupName: string
  tagList: MemberTag[] | null
}

export const allTags = (query = {}) => call.get<TagGroupRow[] | null>('wx', 'GuiderV2MemberService/GetAllTags', query)

const has = (tags: MemberTag[], { id }: MemberTag) => tags.some((other) => String(other.id) === String(id))

/** Applies what the guide has ticked and unticked to the member's present tags, which a colleague may have changed. */
export const changedTags = (current: MemberTag[], before: MemberTag[], ticked: MemberTag[]) => [
  ...ticked.filter((tag) => !has(before, tag) && !has(current, tag)),
  ...current.filter((tag) => has(ticked, tag) || !has(before, tag)),
]

/** The service replaces all tags of a member, so they are loaded again just before saving: a colleague may have added some. */
export async function saveTags(memberId: number | string, change: (current: MemberTag[]) => MemberTag[]) {
  const { tagList } = await call.get<{ tagList: MemberTag[] | null }>('wx', 'GuiderV2MemberService/GetMemberInfo', {
    memberId,
    externalUserid: '',
  })
  const tags = change(tagList ?? [])
  await call.post('wx', 'GuiderV2MemberService/AddMemberTags', {
    memberId,
    tagList: tags.map(({ id, tagName }) => ({ tagId: id, tagName })),
  })
}
