declare global {
  interface Window {
    /** Describes the page's unfinished work, without this many late answers. */
    workLeft?: (late: number) => string
    /** The text of the mask that makes everybody wait. */
    waitingText?: () => string | undefined
    /** Lets up to this many ms pass, until the page has work again. Returns how many have passed. */
    letPass?: (most: number, late: number) => Promise<number>
    /** Whether time only passes through `letPass`. */
    hasOwnTime?: boolean
    /** The name by which a user knows a button. */
    nameOf?: (element: Element) => string
  }
}

/**
 * Runs in the page before the app, and tracks its unfinished and delayed work. Longer timers wait for `letPass`, so that a
 * step takes as long on a busy machine as on an idle one, and no real time is spent on them.
 */
export function watchPage() {
  const moment = 300
  const begun = {
    'a delay': new Set<unknown>(),
    'the disk': new Set<unknown>(),
    'an answer': new Set<unknown>(),
    'a worker': new Set<unknown>(),
  }

  const { setTimeout, clearTimeout, setInterval, performance, fetch } = window
  const realNow = performance.now.bind(performance)
  let passed = 0
  performance.now = () => realNow() + passed
  const later = new Map<number, { at: number; work: () => void; every?: number }>()
  let lastId = 0
  function putOff(work: () => void, delay: number, every?: number) {
    // The browser's own ids are never negative.
    later.set(--lastId, { at: passed + delay, work, every })
    return lastId
  }
  type Work = (...given: unknown[]) => void
  window.setTimeout = ((work: Work, delay = 0, ...given: unknown[]) => {
    if (window.hasOwnTime && delay > moment) return putOff(() => work(...given), delay)
    const id = setTimeout(() => {
      begun['a delay'].delete(id)
      work(...given)
    }, delay)
    if (delay <= moment) begun['a delay'].add(id)
    return id
  }) as typeof window.setTimeout
  window.setInterval = ((work: Work, delay = 0, ...given: unknown[]) =>
    window.hasOwnTime && delay > moment
      ? putOff(() => work(...given), delay, delay)
      : setInterval(work, delay, ...given)) as typeof window.setInterval
  window.clearTimeout = window.clearInterval = (id) => {
    later.delete(Number(id))
    begun['a delay'].delete(id)
    clearTimeout(id)
  }
  window.letPass = async (most, late) => {
    const until = passed + most
    while (passed < until && !window.workLeft!(late)) {
      const [id, next] = [...later].sort(([, one], [, other]) => one.at - other.at)[0] ?? []
      if (!next || next.at > until) {
        passed = until
        break
      }
      passed = Math.max(passed, next.at)
      if (next.every) next.at += next.every
      else later.delete(id)
      next.work()
      await new Promise(requestAnimationFrame)
    }
    return passed - until + most
  }

  const { transaction } = IDBDatabase.prototype
  IDBDatabase.prototype.transaction = function (this: IDBDatabase, ...given: Parameters<typeof transaction>) {
    const write = transaction.apply(this, given)
    begun['the disk'].add(write)
    for (const end of ['complete', 'abort']) write.addEventListener(end, () => begun['the disk'].delete(write))
    return write
  } as typeof transaction
  window.fetch = (...given) => {
    const answer = fetch(...given)
    begun['an answer'].add(answer)
    const end = () => begun['an answer'].delete(answer)
    answer.then(end, end)
    return answer
  }

  // The local database answers each question with one message. Messages that bring their own port for the answer aren't watched.
  const { postMessage } = Worker.prototype
  const asked = new WeakMap<Worker, object[]>()
  Worker.prototype.postMessage = function (this: Worker, ...given: unknown[]) {
    if (given.length === 1) {
      if (!asked.has(this)) {
        const own: object[] = []
        asked.set(this, own)
        this.addEventListener('message', () => begun['a worker'].delete(own.shift()))
        this.addEventListener('error', () => own.splice(0).forEach((question) => begun['a worker'].delete(question)))
      }
      const question = {}
      asked.get(this)!.push(question)
      begun['a worker'].add(question)
    }
    return (postMessage as (...all: unknown[]) => void).apply(this, given)
  }

  // Without animations, nobody waits for a sheet to open.
  document.addEventListener('DOMContentLoaded', () => {
    const style = document.createElement('style')
    style.textContent = '*, ::before, ::after { animation-duration: 0s !important; transition-duration: 0s !important }'
    document.head.append(style)
  })
  window.workLeft = (late) =>
    Object.entries(begun)
      .filter(([what, works]) => works.size > (what === 'an answer' ? late : 0))
      .map(([what]) => what)
      .join(', ')
  window.waitingText = () => {
    const mask = document.querySelector<HTMLElement>('.loading-mask, [aria-busy=true]')
    return mask ? `"${mask.innerText}"` : undefined
  }
}
