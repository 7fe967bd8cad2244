/** Something that the till may not know, because an answer got lost. */
export interface OpenQuestion {
  /** Asks about all open questions of this kind. */
  ask: () => unknown
  /** How long (ms) until it is asked again. */
  pause?: number
}

const minute = 60_000
let questions: OpenQuestion[] = []

async function askAbout({ ask }: OpenQuestion) {
  try {
    await ask()
  } catch (error) {
    console.warn('still open', error)
  }
}

/** Asks for the answers now, because a sale has ended. */
export const askOpenQuestions = () => questions.forEach(askAbout)

/** Looks for the answers for as long as a till is open: at once, after each sale, and once a minute. */
export function followQuestions(kinds: OpenQuestion[]) {
  questions = kinds
  askOpenQuestions()
  const timers = kinds.map((kind) => setInterval(askAbout, kind.pause ?? minute, kind))
  return () => {
    questions = []
    timers.forEach(clearInterval)
  }
}
