import { ReportedError } from '@/api'
import { hasPage, toast } from '@/platform'
import { loadChainHomes } from './chainHomes'
import { isOffered, loadChainMenus } from './chainMenus'
import { chainHome, firstPage, isNewHere, learn } from './tabs'

/** Learns whether the chain has menus for the user. Without an answer the old value stays. */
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

/** Loads what only the chain knows about the user. The chain's own users see a message when that fails. */
export const learnTabs = ({ isTold = false } = {}) => Promise.all([learnMenus(), learnHome(isTold)])

/**
 * The first page after a sign-in. For a user who is new on this device, the chain's menus are requested first, with a
 * short time-out.
 */
export async function findFirstPage() {
  if (isNewHere()) await learnMenus(3000)
  return firstPage()
}
