import { formatText } from '@/common'
import { state } from '@/store'

export type Pack = Record<string, string>

/** A text of a module's pack; while the pack or the text is missing, the Chinese one written at its place. */
export function packText(module: string, key: string, fallback: string, ...values: unknown[]) {
  const pack = (state as Record<string, unknown>)[`${module}Language`] as Pack | undefined
  return formatText(pack?.[key] || fallback, ...values)
}
