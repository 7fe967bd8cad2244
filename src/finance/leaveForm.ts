import type { PageStack } from '@/platform'

/** Closes a form after its record was saved: returns to the page that opened it, or opens the list of such records. */
export const leaveForm = (stack: PageStack, list: string) =>
  stack.host || stack.pages.length > 1 ? stack.back() : stack.redirect(list)
