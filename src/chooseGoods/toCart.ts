import { device } from '@/platform'
import { receive } from '@/scan'

const sell = (code: string) => receive(code, 'HID_KEYBOARD')
/** What a search beside the cart does with a code that is scanned into it. On a phone the cart is covered, and the code is searched for. */
export const toCart = () => (device.isPad ? sell : undefined)
