import PreviewPanel from './PreviewPanel.vue'
import { showPanel } from './showPanel'
import { wire } from './wire'

/** A length that may be missing, within what there is room for. */
const within = (length: number | undefined, usual: number, most: number) => Math.round(Math.min(length ?? usual, most))

/** Shows the service's preview of a job on the app's own screen, or where the target says. */
export function openPreview(
  host: string,
  task: string,
  target = '_blank',
  wantedWidth?: number,
  wantedHeight?: number,
) {
  const width = within(wantedWidth, (innerWidth * 2) / 3, innerWidth)
  const height = within(wantedHeight, screen.height - 200, screen.height)
  const query = new URLSearchParams({ times: String(Date.now()), tid: task, iw: String(width), ih: String(height) })
  const address = `${host}${wire.previewPath}?${query}`

  if (target === '_blank') return void showPanel(PreviewPanel, { address, width, height })
  if (target === '_dialog') return void window.open(address, '_blank', `width=${width},height=${height}`)
  if (/^_(self|top|parent)$/.test(target)) return void window.open(address, target)
  if (target.includes('_winopen:')) return void window.open(address, '_blank', target.split('_winopen:')[1])
  const frame = [...document.querySelectorAll('iframe')].find(({ name, id }) => name === target || id === target)
  if (frame) frame.src = address
  else console.warn(`iframe '${target}' not exist!`)
}
