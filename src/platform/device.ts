/**
 * The object in which a native shell around the web app registers itself and its plug-ins. A browser has no such
 * object.
 */
interface NativeShell {
  platform?: 'android' | 'ios'
  appVersion?: string
  /** The maker's name of the device, such as "DT50". */
  model?: string
  /** The maker of the device. */
  brand?: string
  statusBarHeight?: number
  plugins?: Record<string, unknown>
}

declare global {
  interface Window {
    nativeShell?: NativeShell
  }
}

const shell = (): NativeShell => (typeof window === 'undefined' ? {} : (window.nativeShell ?? {}))
const [width, height] = typeof window === 'undefined' ? [0, 0] : [window.innerWidth, window.innerHeight]
/**
 * A PC counts as a tablet even when its browser leaves less height for the page. No phone or small tablet is as wide.
 */
const shorterSide = Math.max(Math.min(width, height), width >= 1200 && height >= 500 ? 600 : 0)

function padSize(): '' | 'mini' | 'small' | 'middle' | 'large' {
  if (shorterSide < 600) return ''
  if (shorterSide < 720) return 'mini'
  if (shorterSide < 840) return 'small'
  return shorterSide < 1000 ? 'middle' : 'large'
}

export const device = {
  /** "web" outside a native shell. */
  get platform() {
    return shell().platform ?? 'web'
  },
  /** The installed app's version; a browser has none. */
  get appVersion() {
    return shell().appVersion
  },
  /** Empty in a browser. */
  get model() {
    return shell().model ?? ''
  },
  get brand() {
    return shell().brand ?? ''
  },
  get statusBarHeight() {
    return shell().statusBarHeight ?? 0
  },
  get language() {
    return navigator.language
  },
  get online() {
    return navigator.onLine
  },
  /** Decided once, when the app starts, so that turning the device doesn't change the layout. */
  isPad: shorterSide >= 600,
  padType: padSize(),
}

/**
 * A native plug-in by name. Undefined when the device has none, in which case features show a message and work without
 * it.
 */
export function plugin<T>(name: string): T | undefined {
  return shell().plugins?.[name] as T | undefined
}

/** A native plug-in's global event reaches the web view as an event of the window. */
export function onNativeEvent<T>(name: string, handler: (detail: T) => void) {
  const listen = (event: Event) => handler((event as CustomEvent<T>).detail)
  window.addEventListener(name, listen)
  return () => window.removeEventListener(name, listen)
}
