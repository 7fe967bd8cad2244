import { device, events, pages } from '@/platform'
import type { PaneChange } from './keys'
export type { PaneChange } from './keys'

interface PadOptions {
  url?: string
  delta?: number
  /** The side that is meant, where there are two. */
  control?: 'left' | 'right'
}

/**
 * One way to navigate for phones and tablets: into a side of the split view, or, where the screen shows none,
 * on the page stack. "reset" puts the page in place of all that stood in the pane.
 */
export function navigateForPad(type: PaneChange['type'], { url = '', delta = 1, control }: PadOptions) {
  if (device.isPad && control && pages.root.top?.panes.size) {
    const change: PaneChange = type === 'back' ? { type, delta } : type === 'clear' ? { type } : { type, url }
    events.emit(control === 'left' ? 'updateLeftWindow' : 'updateRightWindow', change)
  } else if (type === 'back') void pages.root.back(delta)
  else if (type !== 'clear') void pages.root.open(url)
}
