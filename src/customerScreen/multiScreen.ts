import { plugin } from '@/platform'
import { channelName, close, keyChannelName, pageStart, whoIsThere, type PassedKey } from './channel'
import type { CustomerDisplayData } from './record'

/** The second screen of a till. */
interface MultiScreenModule {
  openWithUrl: (path: string) => void
  sendToScreen: (record: CustomerDisplayData) => void
  closeScreen: () => void
}

export interface CustomerScreen extends MultiScreenModule {
  /** The device has a second screen, which needs no window to be opened. */
  isBuiltIn: boolean
  /** Calls back when the page begins or stops showing something. Returns a function that ends these calls. */
  follow: (answer: (isRendering: boolean) => void) => () => void
}

/** The page's address within the app. */
export const customerScreenUrl = () => new URL('hybrid/html/subScreen/index.html', document.baseURI).href

/** Whether the page shows something. Plug-ins pass its message on as a text or a record, some inside another record. */
export function isRendering(answer: unknown): boolean | undefined {
  if (typeof answer === 'string')
    try {
      return isRendering(JSON.parse(answer))
    } catch {
      return undefined
    }
  if (typeof answer !== 'object' || !answer) return undefined
  if ('isRendering' in answer) return !!answer.isRendering
  return Object.values(answer)
    .map(isRendering)
    .find((found) => found !== undefined)
}

function builtIn(module: MultiScreenModule): CustomerScreen {
  return {
    isBuiltIn: true,
    openWithUrl: (path) => module.openWithUrl(path),
    sendToScreen: (record) => module.sendToScreen(record),
    closeScreen: () => module.closeScreen(),
    follow(answer) {
      function hear(event: Event) {
        const said = isRendering((event as CustomEvent).detail)
        if (said !== undefined) answer(said)
      }
      window.addEventListener('receiveFromScreen', hear)
      return () => window.removeEventListener('receiveFromScreen', hear)
    },
  }
}

/** Repeats here what a scanner has typed into the second window. */
function typeKey({ data: { type, at, ...key } }: MessageEvent<PassedKey>) {
  const event = new KeyboardEvent(type, { ...key, bubbles: true, cancelable: true })
  Object.defineProperty(event, 'timeStamp', { value: at - pageStart() })
  document.body.dispatchEvent(event)
}

/** A second window of the browser, which the user moves to the second screen. */
function secondWindow(): CustomerScreen {
  const channel = new BroadcastChannel(channelName)
  const keys = new BroadcastChannel(keyChannelName)
  return {
    isBuiltIn: false,
    openWithUrl(path) {
      if (!window.open(path, channelName, 'popup,width=1280,height=800'))
        throw new Error('浏览器拦截了新窗口，请允许本站弹出窗口后再试')
    },
    sendToScreen: (record) => channel.postMessage(JSON.stringify(record)),
    closeScreen: () => channel.postMessage(close),
    follow(answer) {
      channel.onmessage = ({ data }) => data !== whoIsThere && answer(!!isRendering(data))
      keys.onmessage = typeKey
      channel.postMessage(whoIsThere)
      return () => (channel.onmessage = keys.onmessage = null)
    },
  }
}

let screen: CustomerScreen | undefined
/** The customer's screen of this device, whichever kind it has. */
export function customerScreen() {
  const module = plugin<MultiScreenModule>('MultiScreenModule')
  return (screen ??= module ? builtIn(module) : secondWindow())
}
