import { session } from '@/api'
import { stored, storedFamily, tabBar } from '@/platform'

const launcher = '/pages/home/home'
const square = '/pages/kivoHome/pages/serviceHome/index'
export const chainHome = '/pages/kivoHome/kivoHome'
const smartMachine = '/pages/smartMachine/smartMachineHome'

/**
 * The pages that the chain offers to a user. They are kept after a sign-out, so that the next sign-in finds the first page
 * without a network.
 */
const fromChain = storedFamily<{ hasMenus?: boolean; hasHome?: boolean }>('fromChain:', {
  in: 'local',
  until: 'removed',
})
const chainPages = () => fromChain.of(`${session.user.value?.groupId}/${session.user.value?.userId}`)

/** Users who sign in only to the chain's platform have no BI. */
const logingSomeData = stored<{ onlyPlatform?: boolean }>('logingSomeData', { in: 'local', until: 'signOut' })

const scopes = () => session.user.value?.applyScopeIds ?? []
/** The user only looks after machines, and has nothing to do with shops. */
const servesMachines = () => scopes().length === 2 && [7, 10].every((scope) => scopes().includes(scope))

/** The user's first page: the chain's menus, the launcher when there are none for this user, or the machines. */
export function firstPage() {
  if (servesMachines()) return smartMachine
  return chainPages().get()?.hasMenus ? square : launcher
}

/** Shows this user's tabs, as far as known. */
export function showTabs() {
  const { hasHome = false, hasMenus = false } = chainPages().get() ?? {}
  tabBar.setItem(0, { visible: hasHome })
  const ofLauncher = hasHome ? { text: '功能', languageKey: 'functions' } : { text: '首页', languageKey: 'homepage' }
  tabBar.setItem(1, {
    visible: !servesMachines(),
    ...(hasMenus
      ? { route: square.slice(1), text: '服务广场', languageKey: 'serviceSquare' }
      : { route: launcher.slice(1), ...ofLauncher }),
  })
  tabBar.setItem(2, { visible: scopes().includes(8) && !logingSomeData.get()?.onlyPlatform })
  tabBar.setItem(5, { visible: scopes().includes(10) })
}

/** The address of the service square may set this, if the sign-in hasn't. */
export function notePlatformOnly() {
  if (logingSomeData.get()) return
  logingSomeData.set({ onlyPlatform: true })
  showTabs()
}

/** Stores the chain's answer for this user. */
export function learn(found: { hasMenus?: boolean; hasHome?: boolean }) {
  chainPages().set({ ...chainPages().get(), ...found })
  showTabs()
}

export const isNewHere = () => !chainPages().get() && !servesMachines()
