declare global {
  interface Window {
    /** What the page still waits for, or nothing. */
    workLeft?: () => string
    /** What somebody calls a button. */
    nameOf?: (element: Element) => string
  }
}

/** Runs in the page before the app: knows the short delays after which something follows, and what is being written. */
export function watchPage() {
  const delays = new Set<number>()
  const { setTimeout, clearTimeout } = window
  window.setTimeout = ((work: TimerHandler, delay?: number, ...rest: unknown[]) => {
    const id = setTimeout(
      (...given: unknown[]) => {
        delays.delete(id)
        if (typeof work === 'function') (work as (...all: unknown[]) => void)(...given)
      },
      delay,
      ...rest,
    )
    if ((delay ?? 0) <= 300) delays.add(id)
    return id
  }) as typeof window.setTimeout
  window.clearTimeout = (id) => {
    delays.delete(Number(id))
    clearTimeout(id)
  }
  const writes = new Set<IDBTransaction>()
  const { transaction } = IDBDatabase.prototype
  IDBDatabase.prototype.transaction = function (this: IDBDatabase, ...given: Parameters<typeof transaction>) {
    const begun = transaction.apply(this, given)
    writes.add(begun)
    for (const end of ['complete', 'abort']) begun.addEventListener(end, () => writes.delete(begun))
    return begun
  } as typeof transaction
  // Nobody waits for sheets to rise.
  document.addEventListener('DOMContentLoaded', () => {
    const style = document.createElement('style')
    style.textContent = '*, ::before, ::after { animation-duration: 0s !important; transition-duration: 0s !important }'
    document.head.append(style)
  })
  window.nameOf = (element) => {
    const texts = new Map<Element, string>()
    const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
    while (walker.nextNode()) {
      const { parentElement, textContent } = walker.currentNode
      // A long name may break into several, and is still one.
      if (!parentElement!.closest('[aria-hidden=true]'))
        texts.set(parentElement!, (texts.get(parentElement!) ?? '') + textContent!.trim())
    }
    return element.getAttribute('aria-label') ?? [...texts.values()].filter(Boolean).join(' ')
  }
  window.workLeft = () => {
    const mask = document.querySelector('.loading-mask, [aria-busy=true]')
    return [mask && `"${(mask as HTMLElement).innerText}"`, delays.size && 'a delay', writes.size && 'the disk']
      .filter(Boolean)
      .join(', ')
  }
}
