import { typeCode } from '../../src/scan/typeCode'

/** Reads a code with a scanner that types it into the field that has the focus. */
export function scanKeys(code: string, end?: 'Enter' | 'Tab') {
  document.execCommand = (_command, _shown, text) => {
    const field = document.activeElement as HTMLInputElement
    field.value += text
    return field.dispatchEvent(new Event('input', { bubbles: true }))
  }
  return typeCode(code, end)
}
