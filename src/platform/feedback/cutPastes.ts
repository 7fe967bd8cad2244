import { toast } from './toast'
import { wording } from './wording'

/** Tells the user when a field's maximum length has cut off a pasted text, because browsers do that silently. */
export function reportCutPastes() {
  document.addEventListener('paste', (event) => {
    const field = event.target
    if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) || field.maxLength < 0) return
    const pasted = (event.clipboardData?.getData('text') ?? '').replaceAll('\r\n', '\n')
    const { value, maxLength, selectionStart, selectionEnd } = field
    const kept = value.length - ((selectionEnd ?? 0) - (selectionStart ?? 0))
    if (kept + pasted.length > maxLength) toast(wording.value('粘贴的内容太长，多出的部分没有放进来'))
  })
}
