import { events, takeNewVersion, usePage } from '@/platform'
import { kept } from '@/store'
import { learnTabs } from './learnTabs'
import { useWorkplace } from './useWorkplace'

/** Shared by all first pages, on which a sign-in ends and where shop or customer are chosen. */
export function useStart({ ofChain = false } = {}) {
  const { stack, onShow, onLook } = usePage()
  const workplace = useWorkplace()
  // The reload for a new version would interrupt the work that follows a sign-in, so that work is left to the next
  // window.
  const isReplaced = stack.pages.length === 1 && takeNewVersion()
  if (!isReplaced && kept.loginFlag.take()) events.emit('signedIn')
  void learnTabs({ isTold: ofChain })
  onLook(() => void workplace.load())
  // No work is open here, so a new version can be activated, but not under the first tap after a pause.
  onShow(() => stack.pages.length === 1 && takeNewVersion())
  return workplace
}
