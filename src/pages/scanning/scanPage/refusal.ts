import type { Text } from '@/api'
import { formatText } from '@/common'

/** Why a code or a quantity isn't taken. The lines stay as they were. */
export class Refusal extends Error {
  readonly text: Text
  /** Shown after the text. */
  subject = ''
  /** The piece is among the lines already. */
  isCounted = false
  constructor(...text: Text) {
    const [, fallback, ...values] = text
    super(formatText(fallback, ...values))
    this.text = text
  }
  of(subject: string) {
    this.subject = `： ${subject}`
    return this
  }
}
