import { members, tagGroups } from '../../memberSystem/people'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetCrmMemberTagsByMemberId({ input, world }) {
    const own = members(world).find(({ id }) => id === Number(input.memberid))?.tagIds ?? []
    return tagGroups.flatMap(({ tags }) => tags).filter(({ id }) => own.includes(id))
  },
})
