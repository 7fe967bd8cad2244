import type { Dice } from './dice'

/** Thrown when something that a step needs isn't on the screen now: another step is taken. */
export class NotNow extends Error {}
/** A part of a step that may be missing. */
export const ifPossible = <T>(action: Promise<T>) =>
  action.catch((error: unknown) => {
    if (!(error instanceof NotNow)) throw error
    return undefined
  })

export type Name = string | RegExp

/** How somebody uses a page, by the words on it: in a browser or in the document of a test. */
export interface Hands {
  dice: Dice
  /** Taps a button by its text, or by its place on the page. Returns the text. */
  tap: (name: Name | undefined, css?: string) => Promise<string>
  type: (text: string | number, css?: string) => Promise<void>
  /** Types an amount on the keys of the page, and confirms it. */
  key: (amount: string) => Promise<void>
  /** Scans goods. */
  scan: (...codes: string[]) => Promise<void>
  /** Scans a code that isn't goods, such as the one on a buyer's phone. */
  show: (code: string) => Promise<void>
  sees: (css: string) => Promise<boolean>
  /** The texts of all elements on the screen that match. */
  read: (css: string) => Promise<string[]>
  /** The page that is open. */
  place: () => string
}

/** The name by which a user knows a button. This function is also sent to browsers, so it uses nothing outside itself. */
export function nameOf(element: Element) {
  const texts = new Map<Element, string>()
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  while (walker.nextNode()) {
    const { parentElement, textContent } = walker.currentNode
    // A long name may be split into several texts, and is still one.
    if (!parentElement!.closest('[aria-hidden=true]'))
      texts.set(parentElement!, (texts.get(parentElement!) ?? '') + textContent!.trim())
  }
  return element.getAttribute('aria-label') ?? [...texts.values()].filter(Boolean).join(' ')
}
