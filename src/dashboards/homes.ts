import { stored } from '@/platform'
import { knownChainHomes, loadChainHomes } from '@/start'
import type { HomePage } from './assumed'
import { roleType } from './kept'
import type { RoleType } from './role/kinds'

/** The role of a home page, where the chain doesn't name one. */
const roles: Record<string, RoleType> = {
  'appFirstScreen.templeteOne': 'company',
  'appFirstScreen.groupSaleMan': 'company',
  'appFirstScreen.provinceManager': 'manager',
  'appFirstScreen.salesMan': 'salesman',
}

export const loadHomes = async () => homesIn((await loadChainHomes()) as HomePage[])
export const knownHomes = () => homesIn(knownChainHomes() as HomePage[])

/** Only a home page without others below it can be chosen. */
const homesIn = (tree: HomePage[]): HomePage[] =>
  tree.flatMap((home) => (home.children?.length ? homesIn(home.children) : [home]))

/** The last chosen home page, by its module. */
const chosenHome = stored<string>('chainHome', { in: 'session', until: 'signOut' })
export const homeToBegin = (homes: HomePage[]) =>
  homes.find(({ moduleCode }) => moduleCode && moduleCode === chosenHome.get()) ?? homes[0]

/** Sets the role before a dashboard begins, since the dashboards read it. */
export function setChosenHome({ moduleCode = '', roleType: role }: HomePage) {
  chosenHome.set(moduleCode)
  roleType.set(role ?? roles[moduleCode])
}
