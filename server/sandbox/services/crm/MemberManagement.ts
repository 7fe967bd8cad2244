import { members } from '../../memberSystem/people'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  /** Finds a member by card or phone number. An unknown one is a record without a tenant. */
  GetMemberInfo({ input, world }) {
    const info = String(input.info ?? '')
      .trim()
      .toLowerCase()
    const found = members(world).find(({ cardCode, mobile }) => info && [cardCode.toLowerCase(), mobile].includes(info))
    if (!found) return { groupId: 0 }
    const { id, ouId, cardCode, memberName, mobile, gradeId, gradeName, integral } = found
    return {
      groupId: 1,
      id,
      ouId,
      cardCode,
      memberName,
      moblie: mobile,
      moblieAreaCode: '',
      gradeId,
      gradeName,
      integral,
      effectiveTime: '',
    }
  },
})
