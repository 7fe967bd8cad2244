import { shallowReactive } from 'vue'
import { wording, type Said } from './wording'

export interface ToastOptions {
  icon?: 'none' | 'success' | 'error'
  /** In ms. */
  duration?: number
  position?: 'center' | 'bottom'
}

interface Toast extends ToastOptions {
  id: number
  text: Said
}

export const shownToast = shallowReactive<{ now?: Toast }>({})
let timer: ReturnType<typeof setTimeout> | undefined
let lastId = 0

/** A short message that disappears by itself. A new one replaces the last. */
export function toast(text: Said, options: ToastOptions = {}) {
  clearTimeout(timer)
  shownToast.now = { id: ++lastId, text, ...options }
  const shownText = wording.value(text)
  // Long enough to be noticed, and then read. A Chinese character says more than a letter, and takes longer.
  const timeToRead = shownText.length * (/\p{Script=Han}/u.test(shownText) ? 120 : 50)
  timer = setTimeout(hideToast, options.duration ?? Math.max(2000, 1000 + timeToRead))
}

export function hideToast() {
  clearTimeout(timer)
  shownToast.now = undefined
}
