import { onScopeDispose, watch } from 'vue'
import { useTexts, type Text, type Translate } from '@/api'
import { momentText } from '@/common'
import { dialogs, storage, stored, storedFamily, usePage } from '@/platform'
import { useScope } from '@/store'

/** The user's entries on a page, as they were last stored. */
interface Typed {
  held: unknown
  window: string
  at: number
  /** The shop or customer that the entries are for. Earlier versions didn't store it. */
  place?: string
}

/**
 * What a page's entries are about: 'address' if its address names it, else a function that names a member, a sale or a
 * shop. While that is unknown, nothing is stored or offered.
 */
export type About = 'address' | (() => string | undefined)

const storedEntries = storedFamily<Typed>('typed:', { in: 'large', until: 'signOut' })

/** Whether another page has kept entries about this, such as the scan page for a bill, that it would offer in this shop. */
export const hasEntriesFor = (subject: string, place: string) =>
  storedEntries
    .names()
    .some((name) => name.startsWith(`${subject} `) && (storedEntries.of(name).get()?.place || place) === place)

/** The name of this window. A reload keeps it, and other windows have other names. */
const ownName = stored<string>('windowName', { in: 'session', until: 'removed' })
function windowName() {
  if (!ownName.get()) ownName.set(Math.random().toString(36).slice(2))
  return ownName.get()!
}

/** Entries are written after a pause (ms), or at once when the window is hidden or closed. */
const pause = 400
const leaveEvents = ['visibilitychange', 'pagehide', 'beforeunload']

interface Rules<T> {
  /**
   * The entries that would be lost with the page; undefined while there are none. Passwords and codes from text messages
   * stay out of it.
   */
  held: () => T | undefined
  about: About
  t?: Translate
  /** The question for users who leave the page with unsaved entries; false if the page asks that itself. */
  question?: Text | false
  /** Distinguishes the entries of a page that holds several. */
  part?: string
  /** A short value that changes whenever `held` does, where that is too long to be looked through each time. */
  sign?: () => unknown
}

/**
 * Keeps what a user has typed, even after a reload, a crash, or a camera app that ends the window behind it. A user who
 * leaves the page is asked about it first.
 */
export function useTyped<T>({ held, about, t: givenT, question, part = '', sign }: Rules<T>) {
  const t = givenT ?? useTexts('inForShopTools', 'ShopTools')
  const page = usePage()
  /** Entries for one shop aren't offered in another one. They wait until their user is back there. */
  const { place } = useScope()
  function nameNow() {
    if (about === 'address') return part + page.address()
    const subject = about()
    return subject && `${part}${subject} ${page.address()}`
  }
  let name: string | undefined
  /** Entries that the last window has left wait until the page can take them: the next reload may come first. */
  let earlierEntries: Typed | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Another window may have the same page open, with changes of its own. */
  function forget() {
    if (name && storedEntries.of(name).get()?.window === windowName()) storedEntries.of(name).remove()
  }

  /** Entries for another shop or customer are moved to a name of their own, where they wait. */
  function swapInEntries(entryName: string) {
    const storedHere = storedEntries.of(entryName)
    const entries = storedHere.get()
    if (entries && (entries.place || place) === place) return entries
    if (entries) {
      storedEntries.of(entryName + entries.place).set(entries)
      storedHere.remove()
    }
    storedEntries.of(entryName + place).take((typed) => storedHere.set(typed))
    return storedHere.get()
  }

  /** A page may learn later what it is about, and a new record gets its number: then its entries move. */
  function follow() {
    const newName = nameNow()
    if (newName === name) return
    const needsMove = name && held() !== undefined
    if (!earlierEntries) forget()
    name = newName
    earlierEntries = newName && !needsMove ? swapInEntries(newName) : undefined
  }
  follow()

  function keep() {
    clearTimeout(timer)
    timer = undefined
    follow()
    const input = held()
    if (!name || (input === undefined && earlierEntries)) return
    if (input === undefined) forget()
    else storedEntries.of(name).set({ held: input, window: windowName(), at: Date.now(), place: place || undefined })
  }
  watch([nameNow, sign ?? held], () => (timer ??= setTimeout(keep, pause)), { deep: !sign })
  const keepNow = () => (timer || held() !== undefined) && keep()
  for (const event of leaveEvents) window.addEventListener(event, keepNow)
  onScopeDispose(() => {
    clearTimeout(timer)
    for (const event of leaveEvents) window.removeEventListener(event, keepNow)
    forget()
  })
  const confirmDiscard = () => dialogs.discard(t(...(question || ['dataNotSaved', '数据未保存,是否退出'])))
  page.onHold(() => held() !== undefined, question === false ? undefined : confirmDiscard)

  /** Going back discards nothing. */
  const wantsToResume = async (at: number) =>
    (await dialogs.choose({
      title: t('unsavedFound', '有没保存的内容'),
      content: t('unsavedSince', '{0} 在这里填写的内容还没有保存，是否继续填写？', momentText(at)),
      confirmText: t('goOnTyping', '继续填写'),
      cancelText: t('beginAnew', '重新开始'),
    })) !== false

  const isOwn = () => earlierEntries?.window === windowName()
  function take() {
    const typed = earlierEntries?.held as T | undefined
    earlierEntries = undefined
    return typed
  }

  return {
    /** Asks before the page itself replaces what was typed, such as by a search. */
    mayReplace: async () => held() === undefined || confirmDiscard(),

    /** The entries that this window has left, for a page that needs them at once. */
    takeOwn() {
      follow()
      return isOwn() ? take() : undefined
    },

    /** Called once the page is ready: returns the last window's entries. Those of another window are offered first. */
    async resume() {
      follow()
      if (!earlierEntries || !name) return undefined
      if (isOwn()) return take()
      const offeredEntries = storedEntries.of(name)
      // The other window may have saved them since, and typed others.
      await storage.readAgain()
      earlierEntries = swapInEntries(name)
      if (earlierEntries && (await wantsToResume(earlierEntries.at))) return take()
      earlierEntries = undefined
      offeredEntries.remove()
      return undefined
    },
  }
}
