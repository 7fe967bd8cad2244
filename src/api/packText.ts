import { formatText } from '@/common'
import { state } from '@/store'

export type Pack = Record<string, string>

/** A text from a module's pack; the given Chinese one while the pack or the text is missing. */
export function packText(module: string, key: string, fallback: string, ...values: unknown[]) {
  const pack = (state as Record<string, unknown>)[`${module}Language`] as Pack | undefined
  return formatText(pack?.[key] || fallback, ...values)
}
