import { stored } from '@/platform'

/** The activities whose codes can be written off, with the numbers that the write-off sends. */
export const verificationTypes = [
  { name: '门店预约', moduleCode: 'ReservationShopApp', type: 10 },
  { name: '预约抽签', moduleCode: 'DrawlotActApp', type: 1 },
  { name: '活动报名', moduleCode: 'RegistrationActivityApp', type: 2 },
  { name: '福利兑奖码', moduleCode: 'MedalBenefitApp', type: 3 },
  { name: '大转盘', moduleCode: 'TurnplateActApp', type: 4 },
  { name: '刮刮卡', moduleCode: 'GuaguaCardActApp', type: 5 },
  { name: '老虎机', moduleCode: 'SlotActivityApp', type: 6 },
  { name: '扭蛋机', moduleCode: 'GashaponActApp', type: 7 },
]

/** The activities that the user may write off, named as in the menu. The launcher knows them. */
export const activeType = stored<{ name: string; moduleCode: string; type: number }[]>('activeType', {
  in: 'local',
  until: 'signOut',
})

/** Guides and tills can only write off registrations for an event. */
export const eventRegistration = 2
