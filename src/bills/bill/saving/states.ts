/**
 * The life of a save: its states, and what leads from each to the next. `useSaving` does the work of a state, and answers with
 * what has happened. In `idle`, `unanswered` and `saved` the bill waits for its user.
 */
export const states = {
  idle: { save: 'onItsWay' },
  onItsWay: {
    done: 'saved',
    /** Nothing went out, because the goods on the bill couldn't be read. */
    notSent: 'refused',
    noAnswer: 'lookedFor',
    /** If the connection breaks, a browser sends the request again, so perhaps only the copy was refused. */
    refusal: 'lookedFor',
    colleagueWasFaster: 'overtaken',
  },
  /**
   * The bill is loaded and searched for the goods and codes that were sent. A new bill is searched for among those made
   * since the save.
   */
  lookedFor: {
    isThere: 'saved',
    isMissing: 'refused',
    /** An earlier save without an answer isn't on the bill, so the present save is sent now. */
    earlierIsMissing: 'onItsWay',
    colleagueWasFaster: 'overtaken',
    /** The user has read what to check before saving again. */
    mustBeChecked: 'idle',
    nobodyKnows: 'unanswered',
    /** The new bill was found while saving goods that were entered for it later: they are handed over again. */
    goodsFollow: 'idle',
  },
  /** The save stays noted on the device, and is looked for before anything else goes out. */
  unanswered: { save: 'lookedFor', load: 'lookedFor' },
  /** The save isn't on the bill. */
  refused: {
    anotherTry: 'onItsWay',
    /** Unique codes were on the bill already: the other scans are handed over once more. */
    othersFollow: 'idle',
    isSaid: 'idle',
    /** Scans have just gone out, and the request may still be at work. */
    mayStillCome: 'unanswered',
  },
  /** A colleague has changed the bill first. It is shown with these changes and with what this user has typed. */
  overtaken: { goesOnTop: 'onItsWay', nothingLeft: 'saved', mustBeChecked: 'idle' },
  saved: { save: 'onItsWay' },
} as const

type States = typeof states
export type State = keyof States
export type Event<S extends State> = keyof States[S]

/** The work that is done in each state for one save. */
export type Work<T> = {
  [S in Exclude<State, 'idle' | 'unanswered' | 'saved'>]: (save: T) => Promise<Event<S>>
}

/** Goes through the states until the bill waits for its user again. */
export async function follow<T>(work: Work<T>, from: State, save: T): Promise<State> {
  let state = from
  while (state in work) {
    const happened = await work[state as keyof Work<T>](save)
    state = (states[state] as Record<string, State>)[happened]
  }
  return state
}
