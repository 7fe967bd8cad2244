import type { Translate } from '@/api'
import { functionsOf, type ModuleNode } from '@/components/moduleTree'
import { functionArray } from './subApps'

/** A system in the user's own order, as the back end keeps it. */
export interface SystemConfig {
  systemId: number
  /** The position, from 1. */
  seq: number
}

export interface ModuleGroup {
  moduleCode: string
  moduleName: string
  functions: ModuleNode[]
}

const guider = 20
/** Systems that have no place in the row: their sub-apps are tiles. */
const withoutRow = [35, 21, 51]

export const allowedSubApps = (tree: ModuleNode[]) =>
  functionArray.filter((app) => tree.some((node) => node.moduleCode === app.systemCode))

export const systemsOfRow = (config: SystemConfig[]) => config.filter(({ systemId }) => !withoutRow.includes(systemId))

/** The functions of one system in their groups; those directly below it share one without a name. The shopping guide has one entry, whatever its tree holds. */
export function moduleGroups(tree: ModuleNode[], systemId: number, t: Translate): ModuleGroup[] {
  const system = tree.find((node) => node.systemId === systemId)
  if (!system) return []
  if (systemId === guider) {
    const entry: ModuleNode = {
      ...system,
      moduleCode: 'guider',
      moduleName: t('GuideEntrance', '导购入口'),
      childNodes: [],
    }
    return [{ moduleCode: 'guider', moduleName: t('ShoppingGuideHomepage', '导购首页'), functions: [entry] }]
  }
  const groups: ModuleGroup[] = []
  for (const node of system.childNodes ?? []) {
    const isGroup = !!node.childNodes?.length
    const loose = !isGroup && groups.find((group) => !group.moduleName)
    if (loose) loose.functions.push(node)
    else
      groups.push({
        moduleCode: node.moduleCode,
        moduleName: isGroup ? node.moduleName : '',
        functions: functionsOf(node),
      })
  }
  return groups
}

/** Puts the shown systems into a new order; those that are not shown keep their places. */
export function reordered(all: SystemConfig[], shownIds: number[]): SystemConfig[] {
  const systemsToPlace = shownIds.map((systemId) => all.find((system) => system.systemId === systemId)!)
  return all
    .map((system) => (shownIds.includes(system.systemId) ? systemsToPlace.shift()! : system))
    .map((system, index) => ({ ...system, seq: index + 1 }))
}
