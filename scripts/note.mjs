import { appendFileSync } from 'node:fs'

/**
 * Prints a text at the end of `npm test`, which sets `NOTES`, because among 15 minutes of output nobody would see it. Outside of
 * that it is printed at once.
 */
export function note(text) {
  if (process.env.NOTES) appendFileSync(process.env.NOTES, `\n${text}\n`)
  else console.log(`\n${text}`)
}

export const noteSecondTries = (names) =>
  note(['Needed a second try, which is an error on a quiet machine:', ...names].join('\n  '))
