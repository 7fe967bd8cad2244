import { ServerError, showError, type Text, type Translate } from '@/api'
import { wording, type Said } from '@/platform'
import type { IconName } from './AppIcon.vue'

/** Another try can't help: the user must first choose something on the launcher ("home"), or has to go back ("back"). */
export class BlockedError extends ServerError {
  constructor(
    readonly text: Text,
    readonly way: 'home' | 'back' = 'home',
    readonly icon: IconName = way === 'home' ? 'home' : 'lock',
  ) {
    super(text)
  }
}

/** Throws when the back end returns nothing because the record is gone. Otherwise the page would load forever. */
export function requireRecord<T>(record: T | null | undefined, text: Text = ['recordGone', '记录不存在或已被删除']): T {
  if (!record) throw new BlockedError(text, 'back', 'empty')
  return record
}

/** Finds the icon by the message, since the back end reports a missing right or record in no other way. */
function iconOf(words: string): IconName | undefined {
  if (/权限|不能查看|不是(导购|合伙人|该店铺的)/.test(words)) return 'lock'
  if (/不存在|没有找到|已被?(处理或)?删除/.test(words)) return 'empty'
}

/** Why another try can't help, and where to go instead; undefined when it can. */
export function blockedBy(error: unknown, t: Translate) {
  if (error instanceof BlockedError) return { icon: error.icon, way: error.way, text: t(...error.text) }
  const icon = error instanceof ServerError && iconOf(error.message)
  if (icon) return { icon, way: 'back', text: wording.value(error.said) } as const
}

/** Shows an error as a toast, unless the page itself shows it in place of its content. */
export const tellFailure = (error: unknown, fallback?: Said) => {
  if (!blockedBy(error, (_key, text) => text)) showError(error, fallback)
}
