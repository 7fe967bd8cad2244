import { navigateForPad } from '@/components'
import { pageAddress, type PageStack } from '@/platform'

/**
 * Opens a new application in place of the page that has asked whom it is about; on a tablet beside the list, as every other one.
 * Its `id` stands first, as in the list's own addresses: once it is saved, the list marks its row.
 */
export async function beginApplication(stack: PageStack, route: string, about: Record<string, unknown>) {
  const url = pageAddress(route, { id: 0, ...about })
  if (!stack.host) return stack.redirect(url)
  navigateForPad('reset', { url, control: 'right' })
  return stack.back()
}
