import { onScopeDispose, ref, shallowRef } from 'vue'
import type { PDFDocumentProxy } from 'pdfjs-dist'
import { reachable } from '@/api'
import { download } from '@/platform'

export type PdfFault = 'notFetched' | 'noPdf' | 'locked'

/** PDF readers look for the signature in the first 1024 bytes. */
const isPdf = async (file: Blob) => (await file.slice(0, 1024).text()).includes('%PDF-')

const faults: Record<string, PdfFault> = { PasswordException: 'locked', InvalidPDFException: 'noPdf' }

/** Fetches a PDF and opens it. A file of any other type isn't shown. */
export function usePdf(address: string) {
  const file = shallowRef<PDFDocumentProxy>()
  const fault = ref<PdfFault>()
  const percent = ref(0)
  const left = new AbortController()

  async function load() {
    fault.value = undefined
    percent.value = 0
    try {
      const reader = import('./pdfReader')
      // The reader is waited for below. Without this line an earlier error would be reported as unhandled.
      reader.catch(() => {})
      const come = await download(reachable(address), (now) => (percent.value = now), left.signal)
      if (!(await isPdf(come))) return void (fault.value = 'noPdf')
      const opened = await (await reader).readPdf(await come.arrayBuffer())
      if (left.signal.aborted) void opened.destroy()
      else file.value = opened
    } catch (error) {
      if (left.signal.aborted) return
      console.warn('PDF:', error)
      fault.value = faults[(error as Error).name] ?? 'notFetched'
    }
  }
  void load()
  onScopeDispose(() => {
    left.abort()
    void file.value?.destroy()
  })
  return { file, fault, percent, load }
}
