import { ServerError, showError, type Text, type Translate } from '@/api'
import { wording } from '@/platform'
import type { IconName } from './AppIcon.vue'

/** Nothing can be asked before the user has chosen something on the launcher; or, with "back", by him at all. */
export class BlockedError extends ServerError {
  constructor(
    readonly text: Text,
    readonly way: 'home' | 'back' = 'home',
    readonly icon: IconName = way === 'home' ? 'home' : 'lock',
  ) {
    super(text[1])
  }
}

/** A record that is gone may be answered with nothing: its page would wait for ever. */
export function requireRecord<T>(record: T | null | undefined, text: Text = ['recordGone', '记录不存在或已被删除']): T {
  if (!record) throw new BlockedError(text, 'back', 'empty')
  return record
}

/** The back end says in words alone that somebody lacks a right, or that a record isn't there. */
function iconOf(words: string): IconName | undefined {
  if (/权限|不能查看|不是(导购|合伙人|该店铺的)/.test(words)) return 'lock'
  if (/不存在|没有找到|已被?(处理或)?删除/.test(words)) return 'empty'
}

/** Why another try wouldn't help, and the way that does. */
export function blockedBy(error: unknown, t: Translate) {
  if (error instanceof BlockedError) return { icon: error.icon, way: error.way, text: t(...error.text) }
  const icon = error instanceof ServerError && iconOf(error.message)
  if (icon) return { icon, way: 'back', text: wording.value(error.message) } as const
}

/** Tells what went wrong with what is shown, unless the page itself says it for as long as it lasts. */
export const tellFailure = (error: unknown, fallback?: string) => {
  if (!blockedBy(error, (_key, text) => text)) showError(error, fallback)
}
