import { computed, inject, onMounted, onScopeDispose, watch } from 'vue'
import type { Stored } from '../stored'
import type { PageStack } from './stack'
import { pageAddress } from './address'
import { openWith } from './answers'
import { pages } from './pages'
import { isOnTop, pageKey } from './shown'

/** A page's place in the stack: its parameters, the way to other pages, and when it is seen. */
export function usePage() {
  const found = inject(pageKey)
  if (!found) throw new Error('usePage() belongs into a page or one of its parts')
  const page = found
  const title = page.definition.style.navigationBarTitleText ?? ''
  const shown = computed(() => isOnTop(page) && !page.panes.get('left')?.top)
  return {
    query: page.query,
    /** Its place in the app: what was kept for this page is found by it. */
    address: () => page.address,
    /** What another page of this run handed over; nothing when the page was opened by its address. */
    handed: page.handed,
    /** Whether the app itself has opened it: an address alone can't tell. */
    byApp: page.byApp,
    title: typeof title === 'string' ? (['', title] as const) : title,
    stack: page.stack as PageStack,
    shown,
    /** Runs when the page first appears and whenever it is seen again. */
    onShow(run: () => unknown) {
      onMounted(() => shown.value && run())
      watch(shown, (now) => now && run())
    },
    onHide(run: () => unknown) {
      watch(shown, (now) => !now && run())
    },
    /** Asked when the page is left with back; false keeps it. */
    onLeave(mayLeave: () => boolean | Promise<boolean>) {
      page.leaveGuards.add(mayLeave)
      onScopeDispose(() => page.leaveGuards.delete(mayLeave))
    },
    /** Closes this page with all above it, unasked: for one whose record is gone. */
    end: () => page.stack.end(page),
    /** Asks another page: `openWith(selectSetting, {…}, '/pages/inv/select/select')`. A split view's list is covered by it. */
    openWith: <T>(question: Stored<T>, record: NoInfer<T>, address: string) =>
      openWith(page.panes.get('left') ?? page.stack, question, record, address),
    /** Writes parameters into the page's address, such as the id that a new bill has got: a reload finds it by them. */
    rename(parameters: Record<string, string | number>) {
      const known = Object.keys(page.query.raw).map((name) => [name, page.query.text(name)])
      page.stack.rename(page, pageAddress(page.route, { ...Object.fromEntries(known), ...parameters }))
    },
    /** A stack of pages within this page, for a split view. */
    pane: (name: 'left' | 'right') => pages.pane(page, name),
  }
}
