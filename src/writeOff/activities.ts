import type { ModuleNode } from '@/components/moduleTree'
import { stored } from '@/platform'

/** The activities whose codes can be written off, with the numbers that the write-off sends. */
const verificationTypes = [
  { name: '门店预约', moduleCode: 'ReservationShopApp', type: 10 },
  { name: '预约抽签', moduleCode: 'DrawlotActApp', type: 1 },
  { name: '活动报名', moduleCode: 'RegistrationActivityApp', type: 2 },
  { name: '福利兑奖码', moduleCode: 'MedalBenefitApp', type: 3 },
  { name: '大转盘', moduleCode: 'TurnplateActApp', type: 4 },
  { name: '刮刮卡', moduleCode: 'GuaguaCardActApp', type: 5 },
  { name: '老虎机', moduleCode: 'SlotActivityApp', type: 6 },
  { name: '扭蛋机', moduleCode: 'GashaponActApp', type: 7 },
]

/** The activities that the user may write off, named as in the menu. The apps' first pages store them. */
export const activeType = stored<{ name: string; moduleCode: string; type: number }[]>('activeType', {
  in: 'local',
  until: 'signOut',
})

const find = (node: ModuleNode, code: string): ModuleNode | undefined => {
  if (node.moduleCode === code && node.childNodes?.length) return node
  for (const child of node.childNodes ?? []) {
    const found = find(child, code)
    if (found) return found
  }
}

/** The activities whose codes the user may write off, named as in the tree; nothing when no system has any. */
export function allowedVerifications(tree: ModuleNode[]) {
  const verificationModule = tree
    .map((system) => system.childNodes?.[0] && find(system.childNodes[0], 'UseScanVerificationApp'))
    .filter(Boolean)
    .pop()
  if (!verificationModule) return undefined
  return verificationTypes.flatMap((type) => {
    const module = verificationModule.childNodes!.find((child) => child.moduleCode === type.moduleCode)
    return module ? [{ ...type, name: module.moduleName }] : []
  })
}

/** To be called by each first page that has loaded the menu. */
export function noteActivities(menu: ModuleNode[]) {
  const allowed = allowedVerifications(menu)
  if (allowed) activeType.set(allowed)
}

/** The only type of activity that guides and tills can write off: registrations for an event. */
export const eventRegistration = 2
