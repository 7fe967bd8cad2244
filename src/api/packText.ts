import { formatText } from '@/common'
import { state } from '@/store'
import { ownTexts, type Pack } from './ownTexts'

/** A text of the app's own, or from a module's pack; the given Chinese one while the pack or the text is missing. */
export function packText(module: string, key: string, fallback: string, ...values: unknown[]) {
  const pack = (state as Record<string, unknown>)[`${module}Language`] as Pack | undefined
  return formatText(ownTexts()[key] || pack?.[key] || fallback, ...values)
}
