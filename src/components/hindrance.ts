import { ServerError, showError, type Text, type Translate } from '@/api'

/** Nothing can be asked before the user has chosen something on the launcher; or, with "back", by him at all. */
export class Hindrance extends ServerError {
  constructor(
    readonly text: Text,
    readonly way: 'home' | 'back' = 'home',
  ) {
    super(text[1])
  }
}

/** Why another try wouldn't help, and the way that does. That somebody lacks a right the back end says in words alone. */
export function hindranceOf(error: unknown, t: Translate) {
  if (error instanceof Hindrance)
    return { icon: error.way === 'home' ? 'home' : 'lock', way: error.way, text: t(...error.text) } as const
  if (error instanceof ServerError && error.message.includes('权限'))
    return { icon: 'lock', way: 'back', text: error.message } as const
}

/** Tells what went wrong with what is shown, unless the page itself says it for as long as it lasts. */
export const tellFailure = (error: unknown, fallback?: string) => {
  if (!hindranceOf(error, (_key, text) => text)) showError(error, fallback)
}
