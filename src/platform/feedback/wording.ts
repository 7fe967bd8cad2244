import { shallowRef } from 'vue'

/** A text as data: its key, the Chinese text, and the values for its placeholders. */
export type Text = [key: string, fallback: string, ...values: unknown[]]
/** What a message says: a text as data, or a whole sentence, which is its own key. */
export type Said = string | Readonly<Text>

/** The Chinese text, with its values filled in. A record may lack its text. */
export function inChinese(said: Said | null | undefined) {
  if (typeof said === 'string' || !said) return said ?? ''
  const [, text, ...values] = said
  return text.replace(/\{(\d)\}/g, (_place, at: string) => String(values[Number(at)]))
}

/**
 * Translates the texts of messages, dialogs, masks and error pages. `src/api` sets this function, since it knows the
 * user's language.
 */
export const wording = shallowRef(inChinese)
