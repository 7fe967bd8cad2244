import { call, session, settings } from '@/api'
import { hasPage, tabBar } from '@/platform'
import { kept } from '@/store'

const launcher = '/pages/home/home'
const chainHome = '/pages/kivoHome/kivoHome'

/** Where the user begins. */
export const firstPage = () => launcher

/** The tabs that this user has. */
export function showTabs({ hasHome = false } = {}) {
  const scopes = session.user.value?.applyScopeIds ?? []
  tabBar.setItem(0, { visible: hasHome })
  tabBar.setItem(2, { visible: scopes.includes(8) })
  tabBar.setItem(5, { visible: scopes.includes(10) })
}

/** Asks what only the chain knows: whether the user has a home there. */
export async function learnTabs() {
  showTabs()
  if (!hasPage(chainHome)) return
  const segment = kept.apiUrl.get()?.baseIP?.includes('prod') ? 'prod' : 'uat'
  const address = `/${segment}/extend/basicdata/api/services/app/home/page/query`
  const query = { status: 1, pageName: '', page: 1, size: 100, appFirstScreen: 'appFirstScreen', userId: kept.userId.get() }
  const answer = await call
    .get<{ data?: unknown[] }>(settings.chainGateway as `http${string}`, address, query, { unwrap: 'chain', quiet: true })
    .catch(() => undefined)
  showTabs({ hasHome: !!answer?.data?.length })
}
