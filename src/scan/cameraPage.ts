import { computed, inject } from 'vue'
import { events } from '@/platform'
import { pageKey } from '@/platform/pages/shown'

/** What the camera page says about a code it has read. */
export interface CameraCode {
  code: string
  /** The user wants to read one code after the other. */
  isContinueScan?: true
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The camera page goes on reading (true) or stops. After each code it waits for this word. */
    doScan: [go: true | 'stop']
    /** The names under which pages have the camera page hand over its codes. */
    handleScan: [CameraCode]
    scan: [CameraCode]
    BarCodeCheckData: [CameraCode]
    SCAN_EVENT_NAME: [CameraCode]
  }
}

const route = 'pages/customScan/customScan'

/** The camera page above this page: its codes are this page's, though it can't be seen meanwhile. */
export function useCameraPage(pause: number | 'stop', take: (code: string) => void) {
  const page = inject(pageKey)!
  const isOpen = computed(() => {
    const { pages } = page.stack
    return pages[pages.length - 1]?.route === route && pages[pages.length - 2] === page
  })
  events.on('handleScan', ({ code }) => {
    if (!isOpen.value) return
    take(code)
    if (pause === 'stop') events.emit('doScan', 'stop')
    else setTimeout(() => events.emit('doScan', true), pause)
  })
  return { isOpen, openCamera: () => page.stack.open(`/${route}?type=handleScan`) }
}
