import { computed, inject, type InjectionKey } from 'vue'
import type { Page } from './stack'

export const pageKey: InjectionKey<Page> = Symbol('page')

/** Whether the page is on top of its stack, and so is the page that contains the stack. */
export function isOnTop(page: Page): boolean {
  return page.stack.top === page && (!page.stack.host || isOnTop(page.stack.host))
}

/** For things that float above a page: false while another page covers it. Outside of pages it is always true. */
export function usePageShown() {
  const page = inject(pageKey, undefined)
  return computed(() => !page || isOnTop(page))
}
