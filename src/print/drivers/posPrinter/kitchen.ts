import type { KitchenLine } from '../../paper/kitchen'
import type { Pen } from './pen'

const sizes = { small: { size: 18 }, medium: { size: 22 }, large: { size: 32, spacing: 1.4 } }

/** Prints a kitchen ticket, which is read from afar and in a hurry. */
export function kitchenTicket(lines: KitchenLine[], pen: Pen) {
  for (const line of lines) {
    if (line === 'rule') pen.thinRule()
    else if (line === 'room') pen.feed()
    else pen.write(line.columns, { ...sizes[line.size], ...(line.right && { align: 2, end: '' }) })
  }
  pen.end(4)
}
