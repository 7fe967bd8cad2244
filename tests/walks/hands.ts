import type { Dice } from './dice'

/** What a step needs isn't on the screen now: another one is taken. */
export class NotNow extends Error {}
/** A part of a step that may be missing. */
export const ifPossible = <T>(action: Promise<T>) =>
  action.catch((error: unknown) => {
    if (!(error instanceof NotNow)) throw error
    return undefined
  })

export type Name = string | RegExp

/** What somebody does with a page, by the words on it: in a browser as in the document of a test. */
export interface Hands {
  dice: Dice
  /** Taps a button by what it says, or by its place on the page. Answers what it said. */
  tap: (name: Name | undefined, css?: string) => Promise<string>
  type: (text: string | number, css?: string) => Promise<void>
  /** Types an amount on the keys of the page, and confirms it. */
  key: (amount: string) => Promise<void>
  /** Scans goods. */
  scan: (...codes: string[]) => Promise<void>
  /** Holds a code before the scanner that is no goods, such as a buyer's phone. */
  show: (code: string) => Promise<void>
  sees: (css: string) => Promise<boolean>
  /** The words of each of these on the screen. */
  read: (css: string) => Promise<string[]>
  /** The page that is open. */
  place: () => string
}

/** What somebody calls a button. It is also sent to browsers, so it stands by itself. */
export function nameOf(element: Element) {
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
