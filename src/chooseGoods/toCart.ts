import { device } from '@/platform'
import { receive } from '@/scan'

const sell = (code: string) => receive(code, 'HID_KEYBOARD')
/**
 * What a search beside the cart does with a scanned code: it sells it. On a phone the cart is covered, and the code is
 * searched for.
 */
export const toCart = () => (device.isPad ? sell : undefined)
