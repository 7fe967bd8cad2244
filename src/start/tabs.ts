import { session } from '@/api'
import { stored, storedFamily, tabBar } from '@/platform'

const launcher = '/pages/home/home'
const square = '/pages/kivoHome/pages/serviceHome/index'
export const chainHome = '/pages/kivoHome/kivoHome'
const smartMachine = '/pages/smartMachine/smartMachineHome'

/** What the chain has for a user. It outlives his sign-in: the next one leads him where he begins, also without a network. */
const fromChain = storedFamily<{ hasMenus?: boolean; hasHome?: boolean }>('fromChain:', {
  in: 'local',
  until: 'removed',
})
const known = () => fromChain.of(`${session.user.value?.groupId}/${session.user.value?.userId}`)

/** Whoever signs in for the chain's platform alone has no BI. */
const logingSomeData = stored<{ onlyPlatform?: boolean }>('logingSomeData', { in: 'local', until: 'signOut' })

const scopes = () => session.user.value?.applyScopeIds ?? []
/** He looks after machines and has nothing to do with shops. */
const servesMachines = () => scopes().length === 2 && [7, 10].every((scope) => scopes().includes(scope))

/** Where the user begins: with the chain's menus, with the launcher where it has none for him, or with his machines. */
export function firstPage() {
  if (servesMachines()) return smartMachine
  return known().get()?.hasMenus ? square : launcher
}

/** The tabs that this user has, as far as anybody knows. */
export function showTabs() {
  const { hasHome = false, hasMenus = false } = known().get() ?? {}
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

/** The square's address may say it, where the sign-in hasn't. */
export function takeOnlyPlatform() {
  if (logingSomeData.get()) return
  logingSomeData.set({ onlyPlatform: true })
  showTabs()
}

/** The chain has said something about this user. */
export function learn(found: { hasMenus?: boolean; hasHome?: boolean }) {
  known().set({ ...known().get(), ...found })
  showTabs()
}

export const isNewHere = () => !known().get() && !servesMachines()
