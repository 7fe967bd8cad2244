import { ReportedError } from '@/api'
import { hasPage, toast } from '@/platform'
import { loadChainHomes } from './chainHomes'
import { isOffered, loadChainMenus } from './chainMenus'
import { chainHome, firstPage, isNewHere, learn } from './tabs'

/** What isn't answered stays as it was. */
const learnMenus = (timeout?: number) =>
  loadChainMenus(timeout).then(
    (categories) => learn({ hasMenus: categories.some(isOffered) }),
    (error) => console.warn('chain menus:', (error as Error).message),
  )

async function learnHome(isTold: boolean) {
  if (!hasPage(chainHome)) return
  try {
    learn({ hasHome: !!(await loadChainHomes()).length })
  } catch (error) {
    if (error instanceof ReportedError) return
    learn({ hasHome: false })
    if (isTold) toast('获取首页权限接口失败')
  }
}

/** Asks what only the chain knows. Its own users hear when it doesn't say. */
export const learnTabs = ({ isTold = false } = {}) => Promise.all([learnMenus(), learnHome(isTold)])

/** Where a sign-in leads. Of somebody whom this device doesn't know yet the chain is asked, for a moment. */
export async function findFirstPage() {
  if (isNewHere()) await learnMenus(3000)
  return firstPage()
}
