import { stored } from '@/platform'
import { knownChainHomes, loadChainHomes } from '@/start'
import type { HomePage } from './assumed'
import { roleType } from './kept'
import type { RoleType } from './role/kinds'

/** The role that a home has where nobody says. */
const roles: Record<string, RoleType> = {
  'appFirstScreen.templeteOne': 'company',
  'appFirstScreen.groupSaleMan': 'company',
  'appFirstScreen.provinceManager': 'manager',
  'appFirstScreen.salesMan': 'salesman',
}

export const loadHomes = async () => homesIn((await loadChainHomes()) as HomePage[])
export const knownHomes = () => homesIn(knownChainHomes() as HomePage[])

/** Only a home without others below it can be chosen. */
const homesIn = (tree: HomePage[]): HomePage[] =>
  tree.flatMap((home) => (home.children?.length ? homesIn(home.children) : [home]))

/** The home that was chosen last, by its module. */
const chosenHome = stored<string>('chainHome', { in: 'session', until: 'signOut' })
export const homeToBegin = (homes: HomePage[]) =>
  homes.find(({ moduleCode }) => moduleCode && moduleCode === chosenHome.get()) ?? homes[0]

/** The dashboards read in which role they are asked, so it is known before they begin. */
export function takeHome({ moduleCode = '', roleType: role }: HomePage) {
  chosenHome.set(moduleCode)
  roleType.set(role ?? roles[moduleCode])
}
