import { paged, refuse, type Request } from '../service'
import type { World } from '../world'
import { teamOf } from './commissions'
import { customersOf } from './customers'
import { guideOf, recordOf } from './guides'
import { momentOf } from '../world/clock'

/** Only managers have grades and a team. */
export function mustManage(request: Request) {
  const guide = guideOf(request)
  return recordOf(request.world, guide, '').isManager ? guide : refuse('您没有权限')
}

const grades = [
  ['青铜店长', 30_000, 2],
  ['白银店长', 60_000, 4],
  ['黄金店长', 120_000, 8],
  ['钻石店长', 300_000, 15],
] as const
export function gradeList(request: Request) {
  mustManage(request)
  return grades.map(([gradeName, upgradeTeamStatAmount, upgradeTeamMemberNum], index) => ({
    levelId: index + 1,
    gradeName,
    ico: '',
    isCurrent: index === 2,
    upgradeTeamStatAmount,
    upgradeTeamMemberNum,
    ruleDescription: `<p>团队销售提成 <b>${index + 1}%</b></p><p>生日礼券 ${(index + 1) * 50} 元</p>`,
  }))
}
export const gradeRules = () => ({
  description:
    '<h3>如何升级</h3><p>当月团队销售额和团队人数都达到要求，并报名了当月的升级挑战，次月 1 日升级。</p><h3>保级</h3><p>连续两个月没有达到要求，降一级。</p>',
})

/** The months whose challenge a manager has accepted. */
const acceptedChallenges = (world: World) => world.keep('challenges', () => new Set<string>(['1002/-1']))
const monthAt = (offset: number) => {
  const now = new Date(Date.now() + 8 * 3_600_000)
  return new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + offset, 1))
}
export function challenges(request: Request) {
  const guide = mustManage(request)
  return {
    currGradName: grades[2][0],
    wxManagerChallengeStatList: [0, -1, -2].map((offset) => ({
      challengeMonth: monthAt(offset).toISOString(),
      challengeStarttime: monthAt(offset).toISOString(),
      challengeEndtime: new Date(monthAt(offset + 1).getTime() - 8 * 3_600_000 - 1000).toISOString(),
      isChallenge: acceptedChallenges(request.world).has(`${guide.id}/${offset}`),
      isSuccess: offset === -1,
      challengeNum: 12 - offset + (offset || !acceptedChallenges(request.world).has(`${guide.id}/0`) ? 0 : 1),
      successNum: offset ? 5 : 0,
    })),
  }
}
export function acceptChallenge(request: Request) {
  const guide = mustManage(request)
  if (momentOf(request.input.challengeMonth) !== monthAt(0).getTime()) refuse('本次挑战已结束')
  acceptedChallenges(request.world).add(`${guide.id}/0`)
  return true
}

export function teamMembers(request: Request) {
  const manager = mustManage(request)
  const found = teamOf(request.world, manager).filter(({ employeeName }) =>
    employeeName.includes(request.input.searchKey ?? ''),
  )
  return paged(
    found.map(({ id, employeeName }, index) => ({
      id,
      wxAvatar: '',
      nickName: employeeName,
      createTime: new Date(Date.now() - (index * 70 + 40) * 86_400_000).toISOString(),
      customers: customersOf(request.world, id).length,
    })),
    request.input,
  )
}
