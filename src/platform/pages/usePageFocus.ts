import { nextTick, onBeforeUnmount, onMounted, watch, type Ref } from 'vue'
import { isFocusHeld } from '../feedback/focus'
import type { Page, PageStack } from './stack'

/** A field that gets the focus back would open the soft keyboard again, which the user doesn't expect. */
const opensKeyboard = (element: HTMLElement) =>
  element.matches('input, textarea') && window.matchMedia('(pointer: coarse)').matches

/**
 * Gives the focus to a page that opens, and back to the element that had it when a page is shown again, so that
 * keyboard users continue where they were. `view` contains the stack's pages, each with `tabindex="-1"`.
 */
export function usePageFocus(stack: PageStack, view: Readonly<Ref<HTMLElement | null>>) {
  /**
   * The element that had the focus when each page was covered. The first page of a pane covers the content below the
   * pane.
   */
  const focusByPage = new WeakMap<object, HTMLElement>()
  const contentBelow = {}

  async function follow(page?: Page, previousPage?: Page) {
    const covered = view.value!.parentElement!
    const focused = document.activeElement as HTMLElement
    const isCovered = focused !== document.body && covered.contains(focused)
    // On a tablet the user may be working in the other pane.
    if (!isCovered && focused.closest('.page')) return
    if (isCovered) focusByPage.set(previousPage ?? contentBelow, focused)
    await nextTick()
    const now = document.activeElement
    // The page may have focused one of its fields itself.
    if (isFocusHeld() || (now !== focused && now !== document.body)) return
    const focusedBefore = focusByPage.get(page ?? contentBelow)
    if (focusedBefore && !opensKeyboard(focusedBefore)) focusedBefore.focus({ preventScroll: true })
    if (focusedBefore && document.activeElement === focusedBefore) return
    const sections = [...(view.value?.children ?? [])] as HTMLElement[]
    sections.find(({ style }) => style.display !== 'none')?.focus({ preventScroll: true })
  }
  onMounted(() => follow(stack.top))
  watch(() => stack.top, follow)
  onBeforeUnmount(() => follow(undefined, stack.top))
}
