import { computed, inject } from 'vue'
import { events } from '@/platform'
import { pageKey } from '@/platform/pages/shown'
export type { CameraCode } from './keys'

const route = 'pages/customScan/customScan'

/** Opens the camera page: its codes go to the page that opened it, although that is hidden. */
export function useCameraPage(pause: number | 'stop' | 'close', take: (code: string) => void) {
  const page = inject(pageKey)!
  const isOpen = computed(() => {
    const { pages } = page.stack
    return pages[pages.length - 1]?.route === route && pages[pages.length - 2] === page
  })
  events.on('handleScan', async ({ code }) => {
    if (!isOpen.value) return
    // A page that is opened for the code must not be above the camera page.
    if (pause === 'close') await page.stack.back()
    take(code)
    if (pause === 'close') return
    if (pause === 'stop') events.emit('doScan', 'stop')
    else setTimeout(() => events.emit('doScan', true), pause)
  })
  return { isOpen, openCamera: () => page.stack.open(`/${route}?type=handleScan`) }
}
