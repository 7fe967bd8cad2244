/** The time (ms) between a scanner's keys. */
const pace = 5

/**
 * Types a code like a keyboard-wedge scanner: key by key into the focused element, then Enter, or Tab as some do.
 * The keys have a scanner's time stamps, however busy the screen is.
 */
export async function typeCode(code: string, end: 'Enter' | 'Tab' = 'Enter') {
  const start = performance.now()
  for (const [index, key] of [...code, end].entries()) {
    const target = document.activeElement ?? document.body
    const send = (type: string) => {
      const event = new KeyboardEvent(type, { key, bubbles: true, cancelable: true, shiftKey: /^[A-Z]$/.test(key) })
      Object.defineProperty(event, 'timeStamp', { value: start + index * pace })
      return target.dispatchEvent(event)
    }
    if (send('keydown')) writeKey(target, key)
    send('keyup')
    await new Promise((resolve) => setTimeout(resolve, pace))
  }
}

/** Does what the browser does for a real key, but not for a simulated one. */
function writeKey(target: Element, key: string) {
  if (target instanceof HTMLButtonElement && key === 'Enter') return target.click()
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return
  if (key.length === 1) return void document.execCommand?.('insertText', false, key)
  target.dispatchEvent(new Event('change', { bubbles: true }))
  if (key === 'Enter' && target instanceof HTMLInputElement) target.form?.requestSubmit()
}
