import { computed, inject, onMounted, onScopeDispose, watch } from 'vue'
import type { Stored } from '../stored'
import type { PageStack } from './stack'
import { device } from '../device'
import { pageAddress } from './address'
import { openWith } from './openWith'
import { pages } from './pages'
import { isOnTop, pageKey } from './shown'

/** A page's parameters, its navigation, and whether it is shown. */
export function usePage() {
  const found = inject(pageKey)
  if (!found) throw new Error('usePage() belongs into a page or one of its parts')
  const page = found
  const title = page.definition.style.navigationBarTitleText ?? ''
  const isShown = computed(() => isOnTop(page) && !page.panes.get('left')?.top)
  function onShow(run: () => unknown) {
    onMounted(() => isShown.value && run())
    watch(isShown, (now) => now && run())
  }
  function onWake(run: () => unknown) {
    function look() {
      if (document.visibilityState === 'hidden' || !isShown.value) return
      if (device.online) run()
      else window.addEventListener('online', look, { once: true })
    }
    document.addEventListener('visibilitychange', look)
    onScopeDispose(() => {
      document.removeEventListener('visibilitychange', look)
      window.removeEventListener('online', look)
    })
  }
  /** Called when the page is left with "back"; returning false keeps it open. */
  function onLeave(mayLeave: () => boolean | Promise<boolean>) {
    page.leaveGuards.add(mayLeave)
    onScopeDispose(() => page.leaveGuards.delete(mayLeave))
  }
  return {
    query: page.query,
    /** The page's address; values that are stored for this page can be found by it. */
    address: () => page.address,
    /** The value that the opening page passed; undefined when the page was opened by its address alone. */
    handed: page.handed,
    /** Whether the app itself opened the page, and not a link from outside. */
    byApp: page.byApp,
    title: typeof title === 'string' ? (['', title] as const) : title,
    stack: page.stack as PageStack,
    isShown,
    /**
     * Runs when the page first appears and whenever it is shown again, for example to apply what another page has
     * returned or changed.
     */
    onShow,
    /**
     * Runs when the user returns to the open page, for example after unlocking the phone. If the phone has no network
     * yet, it runs once there is one.
     */
    onWake,
    /** Runs in both cases, for data that must be up to date. It must not change what the user has chosen or typed. */
    onLook(run: () => unknown) {
      onShow(run)
      onWake(run)
    },
    onHide(run: () => unknown) {
      watch(isShown, (now) => !now && run())
    },
    onLeave,
    /**
     * While something on this page isn't saved, the app doesn't replace the page by itself, and calls `ask`, if given,
     * when the user leaves.
     */
    onHold(isHeld: () => boolean, ask?: () => boolean | Promise<boolean>) {
      page.holds.add(isHeld)
      onScopeDispose(() => page.holds.delete(isHeld))
      if (ask) onLeave(() => !isHeld() || ask())
    },
    /** Closes this page and those above it without asking, for a page whose record no longer exists. */
    end: () => page.stack.end(page),
    /**
     * Opens a page with values for it: `openWith(selectSetting, {…}, '/pages/inv/select/select')`. In a split view the
     * new page covers the list.
     */
    openWith: <T>(question: Stored<T>, record: NoInfer<T>, address: string) =>
      openWith(page.panes.get('left') ?? page.stack, question, record, address),
    /** Adds parameters to the page's address, such as the id of a new bill, so that a reload finds it. */
    rename(parameters: Record<string, string | number>) {
      const currentEntries = Object.keys(page.query.raw).map((name) => [name, page.query.text(name)])
      page.stack.rename(page, pageAddress(page.route, { ...Object.fromEntries(currentEntries), ...parameters }))
    },
    /** A pane of a split view within this page. */
    pane: (name: 'left' | 'right') => pages.pane(page, name),
  }
}
