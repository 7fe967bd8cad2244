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

/** How a member's tags change: those that `offered` doesn't name stay as they are. */
export function changedTags(current: MemberTag[], offered: MemberTag[], ticked: MemberTag[]) {
  const isOffered = new Set(offered.map(({ id }) => String(id)))
  return [...ticked, ...current.filter(({ id }) => !isOffered.has(String(id)))]
}

/** Saving replaces all tags of a member, and a colleague may have given some meanwhile: they are read just before. */
export async function saveTags(memberId: number | string, change: (current: MemberTag[]) => MemberTag[]) {
  const { tagList } = await call.get<{ tagList: MemberTag[] | null }>('wx', 'GuiderV2MemberService/GetMemberInfo', { memberId, externalUserid: '' })
  const tags = change(tagList ?? [])
  await call.post('wx', 'GuiderV2MemberService/AddMemberTags', { memberId, tagList: tags.map(({ id, tagName }) => ({ tagId: id, tagName })) })
}
