import { device, events, pages } from '@/platform'
import type { PaneChange } from './keys'
export type { PaneChange } from './keys'

interface PadOptions {
  url?: string
  delta?: number
  /** Which side, where there are two. */
  control?: 'left' | 'right'
}

/**
 * Navigation for phones and tablets: into one side of the split view, or onto the page stack where there is none.
 * "reset" replaces all pages of that side.
 */
export function navigateForPad(type: PaneChange['type'], { url = '', delta = 1, control }: PadOptions) {
  if (device.isPad && control && pages.root.top?.panes.size) {
    const change: PaneChange = type === 'back' ? { type, delta } : type === 'clear' ? { type } : { type, url }
    events.emit(control === 'left' ? 'updateLeftWindow' : 'updateRightWindow', change)
  } else if (type === 'back') void pages.root.back(delta)
  else if (type !== 'clear') void pages.root.open(url)
}
