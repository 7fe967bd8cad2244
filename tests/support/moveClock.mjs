/** Moves `Date`, and lets it run on. Journeys also send this function to their pages, so it can't use anything outside itself. */
export function moveClock(by) {
  const real = Date.now
  const now = () => real() + by
  Date.now = now
  globalThis.Date = new Proxy(Date, {
    apply: (date) => new date(now()).toString(),
    construct: (date, given, made) => Reflect.construct(date, given.length ? given : [now()], made),
  })
}
