import { computed, inject } from 'vue'
import { events } from '@/platform'
import { pageKey } from '@/platform/pages/shown'
export type { CameraCode } from './keys'

const route = 'pages/customScan/customScan'

/** The camera page above this page: its codes are this page's, though it can't be seen meanwhile. */
export function useCameraPage(pause: number | 'stop' | 'close', take: (code: string) => void) {
  const page = inject(pageKey)!
  const isOpen = computed(() => {
    const { pages } = page.stack
    return pages[pages.length - 1]?.route === route && pages[pages.length - 2] === page
  })
  events.on('handleScan', async ({ code }) => {
    if (!isOpen.value) return
    // What is opened for the code must not stand above the camera.
    if (pause === 'close') await page.stack.back()
    take(code)
    if (pause === 'close') return
    if (pause === 'stop') events.emit('doScan', 'stop')
    else setTimeout(() => events.emit('doScan', true), pause)
  })
  return { isOpen, openCamera: () => page.stack.open(`/${route}?type=handleScan`) }
}
