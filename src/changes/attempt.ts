import { shallowRef } from 'vue'
import { showError, useTexts, type Text, type Translate } from '@/api'
import { serverTime } from '@/common'
import { dialogs, StoppedWaiting, storage, storedFamily, toast, withLoading, withLongLoading } from '@/platform'
import { mayBeDone, mayStillArrive } from './outcome'
import { refreshSet } from './refresh'

/** What a search for the outcome finds: the result of the work, that it wasn't done, or that nobody can tell yet. */
export type Found<T> = { result: T } | 'missing' | 'open'

/** An attempt that hasn't been answered yet, with what is needed to look for its outcome. */
interface Try<N> {
  note: N
  /** By the server's clock: correcting the device's own must neither end the attempt nor make it look old. */
  at: number
}
const ageOf = ({ at }: Try<unknown>) => serverTime().getTime() - at

/** After this time (ms) nobody can know the outcome of a try any more. */
const forgottenAfter = 7 * 86_400_000

const tries = storedFamily<Try<unknown>>('attempt:', { in: 'large', until: 'signOut' })

/** The names of open attempts, such as those of all refunds, for callers that find out their outcome themselves. */
export const openAttemptNames = (family: `${string}:`) => tries.names().filter((name) => name.startsWith(family))

/** An earlier try without an answer that turned out to be done. */
interface Earlier<N, T> {
  result: T
  note: N
  isRecent: boolean
  /** Keeps the try open, for a user who hasn't decided what to do with its result. */
  reopen: () => Promise<unknown>
}

interface Rules<N, T> {
  /**
   * The name of the step. Steps that can be under way at the same time, such as the top-ups of different shops, need
   * names of their own.
   */
  name: string | (() => string)
  /**
   * Looks for the outcome: by the sender's own lines, place and time, never by a total that others change too. Without it
   * a try stays open until `forget`.
   */
  find?: (note: N) => Promise<Found<T>>
  /** Keeps the attempt for the next user, because the data that it sends is kept, too. */
  outlivesSignIn?: boolean
  /** The service itself refuses a duplicate, so work that isn't found may be sent again at once. */
  refusesTwins?: boolean
  t?: Translate
  texts?: {
    /** Shown while the work is on its way. */
    doing?: Text
    /** Shown when nobody knows whether it was done. */
    open?: Text
    /** Shown when an earlier try turns out to be done. */
    doneBefore?: Text
    failed?: Text
  }
}

/**
 * Something that must not be done twice: money, goods, a new record, a message to customers. It is noted before it is
 * sent. If there was no answer, its outcome is looked up before another attempt, after a reload too.
 */
export function useAttempt<N, T = unknown>({
  name,
  find,
  refusesTwins,
  outlivesSignIn,
  t: givenT,
  texts = {},
}: Rules<N, T>) {
  const t = givenT ?? useTexts('inForShopTools', 'ShopTools')
  const failedText = () => texts.failed && t(...texts.failed)
  const storedTry = () => tries.of(typeof name === 'function' ? name() : name)
  function read() {
    const attempt = storedTry().get() as Try<N> | undefined
    return attempt && ageOf(attempt) < forgottenAfter ? attempt : undefined
  }
  function keep(attempt: Try<N>) {
    open.value = attempt
    storedTry().set(attempt, outlivesSignIn ? 'removed' : undefined)
    return storedTry().written()
  }
  /** Stores the attempt. Resolves once it is on the disk. */
  const noteDown = (note: N) => keep({ note, at: serverTime().getTime() })
  const open = shallowRef(read())

  function forget() {
    storedTry().remove()
    open.value = undefined
  }

  /** The outcome of the open try, as far as it is known now. The user sees nothing of it, and the try stays open. */
  async function look(): Promise<Found<T>> {
    const attempt = read()
    if (!attempt) return 'missing'
    const outcome = find ? await find(attempt.note).catch((): Found<T> => 'open') : 'open'
    // A request that hasn't arrived yet may still do so.
    const mayCome = !refusesTwins && mayStillArrive(attempt.at)
    return outcome === 'missing' && mayCome ? 'open' : outcome
  }

  const tellOpen = () =>
    toast(t(...(texts.open ?? ['attemptOpen', '没有收到结果，可能已经完成。再次操作时会先核对。'])))

  /**
   * Finds out what became of an earlier attempt, if there is one. Returns "missing" if the work may be done now, the
   * result if the earlier attempt has done it, or "open" if nobody knows and the user has seen a message. `isRecent` is
   * false for an older attempt, since a user who starts the same work again after some time wants it done once more.
   */
  async function settle(): Promise<Earlier<N, T> | 'missing' | 'open'> {
    // Another window may have begun the attempt. The loading message prevents a second tap while a slow disk answers.
    await withLoading(t('checking', '正在核对'), () => storage.readAgain())
    open.value = read()
    if (!open.value) return 'missing'
    const attempt = open.value
    const isRecent = mayStillArrive(attempt.at)
    const outcome = await withLoading(t('checking', '正在核对'), look)
    if (outcome === 'open') tellOpen()
    else forget()
    if (typeof outcome !== 'object') return outcome
    refreshSet()
    return { ...outcome, note: attempt.note, isRecent, reopen: () => keep(attempt) }
  }

  /** Takes an answer that comes after the user has stopped waiting. Another try may be under way by then. */
  async function hear(answer: Promise<T>, at: number | undefined, late: (result: T) => unknown) {
    const end = () => read()?.at === at && forget()
    try {
      const result = await answer
      end()
      await late(result)
    } catch (error) {
      if (mayBeDone(error)) return
      end()
      showError(error, failedText())
    }
  }

  /**
   * Does the work, after `settle`. `before` returns what is needed to look for the outcome later, such as the ids that
   * exist now. With `late` the user may stop waiting: then the attempt stays open, and `late` gets the outcome.
   */
  async function send(
    before: () => N | Promise<N>,
    work: (note: N) => Promise<T>,
    late?: (result: T) => unknown,
  ): Promise<{ result: T } | undefined> {
    const loadingText = t(...(texts.doing ?? ['saving', '保存中']))
    let isOut = false
    try {
      return await withLoading(loadingText, async () => {
        const note = await before()
        await noteDown(note)
        isOut = true
        const answer = work(note)
        const result = await (late ? withLongLoading(loadingText, answer) : answer).catch((error: unknown) => {
          if (late && error instanceof StoppedWaiting) void hear(answer, open.value?.at, late)
          throw error
        })
        forget()
        return { result }
      })
    } catch (error) {
      // A request that never went out, or was refused, hasn't done anything.
      if (!isOut || !mayBeDone(error)) {
        forget()
        showError(error, failedText())
        return undefined
      }
      if (error instanceof StoppedWaiting) return void tellOpen()
      refreshSet()
      const outcome = await withLoading(t('checking', '正在核对'), look)
      if (typeof outcome === 'object') {
        forget()
        return outcome
      }
      if (outcome === 'missing') forget()
      if (outcome === 'missing') showError(error, failedText())
      else tellOpen()
      return undefined
    }
  }

  return {
    /** The try that nobody has answered yet. */
    open,
    forget,
    look,
    settle,
    send,
    /** Keeps the attempt open, with what is known by now: for work with several stages, such as an unpaid order. */
    noteDown,
    /** The open attempt as it is stored now: its name may depend on the page's record. */
    last: read,

    /**
     * Does the work once. Returns its result, even if that was only found afterwards, and nothing if the work wasn't
     * done now or nobody knows: then the user has seen a message. `goesOn` decides whether the page continues with the
     * result of an earlier attempt.
     */
    async run(
      before: () => N | Promise<N>,
      work: (note: N) => Promise<T>,
      goesOn: (earlier: Earlier<N, T>) => boolean = () => false,
    ): Promise<{ result: T } | undefined> {
      const earlier = await settle()
      if (earlier === 'missing') return send(before, work)
      if (earlier === 'open') return undefined
      await dialogs.alert(
        t(...(texts.doneBefore ?? ['earlierDone', '上一次操作没有收到结果，但已经完成。请核对后再操作。'])),
      )
      return goesOn(earlier) ? earlier : undefined
    },
  }
}
