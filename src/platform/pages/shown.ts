import { computed, inject, type InjectionKey } from 'vue'
import type { Page } from './stack'

export const pageKey: InjectionKey<Page> = Symbol('page')

/** Whether the page is the top of its stack, and so is the page that holds its pane. */
export function isOnTop(page: Page): boolean {
  return page.stack.top === page && (!page.stack.host || isOnTop(page.stack.host))
}

/** For what floats above a page: false while another page covers it. What belongs to no page is always seen. */
export function usePageShown() {
  const page = inject(pageKey, undefined)
  return computed(() => !page || isOnTop(page))
}
