import { computed, inject, onScopeDispose } from 'vue'
import { events } from '@/platform'
import { pageKey } from '@/platform/pages/shown'
import type { Page } from '@/platform/pages/stack'
export type { CameraCode } from './keys'

const route = 'pages/customScan/customScan'

/**
 * What the camera does after a code. "close" closes it. A number pauses it for so many ms, on pages that count pieces.
 * "stop" stops it until the user continues, unless the user has chosen to scan several codes in a row.
 */
export type CameraPause = 'close' | 'stop' | number

/** How long (ms) the camera pauses between two codes, if the user has chosen to scan several in a row. */
const usualPause = 2000

/** The scanners of each page. The camera's codes go to the last one: it has opened the camera, or was mounted last. */
const scanners = new WeakMap<Page, object[]>()

/** Opens the camera page: its codes go to the page that opened it, although that is hidden. */
export function useCameraPage(pauseNow: () => CameraPause, take: (code: string) => void) {
  const page = inject(pageKey)!
  const thisScanner = {}
  const otherScanners = () => (scanners.get(page) ?? []).filter((other) => other !== thisScanner)
  const claimCamera = () => scanners.set(page, [...otherScanners(), thisScanner])
  claimCamera()
  onScopeDispose(() => scanners.set(page, otherScanners()))
  const isOpen = computed(() => {
    const { pages } = page.stack
    return pages[pages.length - 1]?.route === route && pages[pages.length - 2] === page
  })
  events.on('handleScan', async ({ code, isContinueScan }) => {
    if (!isOpen.value || scanners.get(page)!.at(-1) !== thisScanner) return
    const pause = pauseNow()
    // Closes the camera first, because `take` may open a page, which must not be above the camera page.
    if (pause === 'close') await page.stack.back()
    take(code)
    if (pause === 'close') return
    if (pause === 'stop' && !isContinueScan) events.emit('doScan', 'stop')
    else setTimeout(() => events.emit('doScan', true), pause === 'stop' ? usualPause : pause)
  })
  return {
    isOpen,
    openCamera() {
      claimCamera()
      return page.stack.open(`/${route}?type=handleScan`)
    },
    /** Called before the page asks about a code: the camera would cover the question. */
    async closeCamera() {
      if (isOpen.value) await page.stack.back()
    },
  }
}
