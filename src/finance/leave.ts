import type { PageStack } from '@/platform'

/** Leaves a form whose record is saved: back to what opened it, or, where nothing did, to the list of such records. */
export const leaveFor = (stack: PageStack, list: string) =>
  stack.host || stack.pages.length > 1 ? stack.back() : stack.redirect(list)
