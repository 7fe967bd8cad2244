import { onScopeDispose, watch } from 'vue'
import { useTexts, type Text, type Translate } from '@/api'
import { momentText } from '@/common'
import { dialogs, stored, storedFamily, usePage } from '@/platform'

/** What stood on a page when its window went. */
interface Typed {
  held: unknown
  window: string
  at: number
}

/** By the page's address, so that no page has to name it. */
const kept = storedFamily<Typed>('typed:', { in: 'large', until: 'signOut' })

/** This window's own name: a reload has it again, another window has another. */
const ownName = stored<string>('windowName', { in: 'session', until: 'removed' })
function windowName() {
  if (!ownName.get()) ownName.set(Math.random().toString(36).slice(2))
  return ownName.get()!
}

/** Writing waits for a pause (ms); a window that goes writes at once. */
const pause = 400
const leaving = ['visibilitychange', 'pagehide', 'beforeunload']

interface Rules<T> {
  /** What would be lost with the page: nothing while there is nothing. Passwords and codes from text messages stay out of it. */
  held: () => T | undefined
  t?: Translate
  /** Asked whoever leaves the page with it; false where the page asks in a way of its own. */
  question?: Text | false
  /** Tells one from another where a page holds several. */
  part?: string
  /** What changes whenever the held does, where that is too long to be looked through each time. */
  sign?: () => unknown
}

/**
 * What a user types outlives a reload, a camera that ends the window behind it, and a crash; and nobody leaves it behind
 * without being asked.
 */
export function useTyped<T>({ held, t: own, question, part = '', sign }: Rules<T>) {
  const t = own ?? useTexts('inForShopTools', 'ShopTools')
  const page = usePage()
  const nameNow = () => part + page.address()
  let name = nameNow()
  /** What the last window has left waits until its page can take it: the next reload may come first. */
  let left = kept.of(name).get()
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Another window may have the same page open, with changes of its own. */
  function forget() {
    if (kept.of(name).get()?.window === windowName()) kept.of(name).remove()
  }

  function keep() {
    clearTimeout(timer)
    timer = undefined
    const now = held()
    if (now === undefined && left) return
    // A new record has got its number.
    if (name !== nameNow()) forget()
    name = nameNow()
    if (now === undefined) forget()
    else kept.of(name).set({ held: now, window: windowName(), at: Date.now() })
  }
  watch(sign ?? held, () => (timer ??= setTimeout(keep, pause)), { deep: !sign })
  const keepNow = () => (timer || held() !== undefined) && keep()
  for (const event of leaving) window.addEventListener(event, keepNow)
  onScopeDispose(() => {
    clearTimeout(timer)
    for (const event of leaving) window.removeEventListener(event, keepNow)
    forget()
  })
  const ask = () => dialogs.discard(t(...(question || ['dataNotSaved', '数据未保存,是否退出'])))
  if (question !== false) page.onLeave(() => held() === undefined || ask())

  /** Going back gives nothing up. */
  const goesOn = async (at: number) =>
    (await dialogs.choose({
      title: t('unsavedFound', '有没保存的内容'),
      content: t('unsavedSince', '{0} 在这里填写的内容还没有保存，是否继续填写？', momentText(at)),
      confirmText: t('goOnTyping', '继续填写'),
      cancelText: t('beginAnew', '重新开始'),
    })) !== false

  const isOwn = () => left?.window === windowName()
  function take() {
    const typed = left?.held as T | undefined
    left = undefined
    return typed
  }

  return {
    /** Asks before the page itself replaces what was typed, such as by a search. */
    mayReplace: async () => held() === undefined || ask(),

    /** What this window has left, for a page that needs it at once. */
    own: () => (isOwn() ? take() : undefined),

    /** What was typed, once the page is ready for it. What another window has left is offered first. */
    async resume() {
      if (!left) return undefined
      if (isOwn() || (await goesOn(left.at))) return take()
      left = undefined
      kept.of(name).remove()
      return undefined
    },
  }
}
