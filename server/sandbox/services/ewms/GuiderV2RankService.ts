import { ranking } from '../../guider/figures'
import { challenges, gradeList, gradeRules, acceptChallenge, teamMembers } from '../../guider/grades'
import { service } from '../../service'

export default service(['guider'], {
  Fans: ranking('fans'),
  Sale: ranking('sale'),
  Member: ranking('member'),
  GetWxManagerGradeList: gradeList,
  GetWxManagerGradeUpgradeConfig: gradeRules,
  GetWxManagerChallengeStat: challenges,
  Challenge: acceptChallenge,
  GetTeamMembers: teamMembers,
})
