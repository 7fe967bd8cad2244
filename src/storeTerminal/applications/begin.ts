import { navigateForPad } from '@/components'
import type { PageStack } from '@/platform'

/** Opens a new application in place of the page that has asked whom it is about; on a tablet beside the list, as every other one. */
export async function beginApplication(stack: PageStack, address: string) {
  if (!stack.host) return stack.redirect(address)
  navigateForPad('reset', { url: address, control: 'right' })
  return stack.back()
}
