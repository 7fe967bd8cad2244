import { call, rowsFrom, type PageAnswer } from '@/api'
import { getMonthDay } from '@/common'
import { guide } from '@/guider/guide'

/** A grade of managers. */
export interface Grade {
  levelId: number
  gradeName: string
  ico?: string
  isCurrent?: boolean
  upgradeTeamStatAmount: number
  upgradeTeamMemberNum: number
  ruleDescription: string
  desc?: string
}
/** All grades from the lowest on, and the guide's own grade. If none is marked as the guide's, it is the first one. */
export async function loadGrade() {
  const grades = rowsFrom(
    await call.get<PageAnswer<Grade>>('wx', 'GuiderV2RankService/GetWxManagerGradeList', {
      employeeId: guide.record.employeeId,
    }),
  )
  const gradeArr = [...grades].sort((one, other) => one.levelId - other.levelId)
  return {
    gradeArr,
    active: Math.max(
      0,
      gradeArr.findIndex(({ isCurrent }) => isCurrent),
    ),
  }
}

/** A month in which the guide can be promoted. */
export interface Challenge {
  challengeMonth: string
  challengeStarttime: string
  challengeEndtime: string
  isChallenge: boolean
  isSuccess: boolean
  challengeNum: number
  successNum: number
}
export const challengeStat = () =>
  call.get<{ currGradName: string; wxManagerChallengeStatList: Challenge[] | null }>(
    'wx',
    'GuiderV2RankService/GetWxManagerChallengeStat',
  )

/** The month in the service's time zone, the same on every device. */
export const monthOf = ({ challengeMonth }: Pick<Challenge, 'challengeMonth'>) =>
  new Date(challengeMonth).getUTCMonth() + 1
export const dateStr = ({ challengeStarttime, challengeEndtime }: Challenge) =>
  `${getMonthDay(challengeStarttime, '.')}-${getMonthDay(challengeEndtime, '.')}`

const two = (number: number) => String(number).padStart(2, '0')
/** The time left until a moment; undefined once it has passed. */
export function timeLeft(until: string, now: number) {
  const seconds = Math.floor((new Date(until).getTime() - now) / 1000)
  if (seconds <= 0) return undefined
  return {
    day: two(Math.floor(seconds / 86_400)),
    hour: two(Math.floor(seconds / 3600) % 24),
    minute: two(Math.floor(seconds / 60) % 60),
    second: two(seconds % 60),
  }
}
