import { ServerError, showError, type Text, type Translate } from '@/api'
import type { IconName } from './AppIcon.vue'

/** Nothing can be asked before the user has chosen something on the launcher; or, with "back", by him at all. */
export class Hindrance extends ServerError {
  constructor(
    readonly text: Text,
    readonly way: 'home' | 'back' = 'home',
    readonly icon: IconName = way === 'home' ? 'home' : 'lock',
  ) {
    super(text[1])
  }
}

/** A record that is gone may be answered with nothing: its page would wait for ever. */
export function mustBeThere<T>(record: T | null | undefined, text: Text = ['recordGone', '记录不存在或已被删除']): T {
  if (!record) throw new Hindrance(text, 'back', 'empty')
  return record
}

/** What the back end says in words alone: somebody lacks a right, or the record is gone. */
const known = [
  [/权限/, 'lock'],
  [/不存在|已被?删除/, 'empty'],
] as const

/** Why another try wouldn't help, and the way that does. */
export function hindranceOf(error: unknown, t: Translate) {
  if (error instanceof Hindrance) return { icon: error.icon, way: error.way, text: t(...error.text) }
  const found = error instanceof ServerError && known.find(([words]) => words.test(error.message))
  if (found) return { icon: found[1], way: 'back', text: error.message } as const
}

/** Tells what went wrong with what is shown, unless the page itself says it for as long as it lasts. */
export const tellFailure = (error: unknown, fallback?: string) => {
  if (!hindranceOf(error, (_key, text) => text)) showError(error, fallback)
}
