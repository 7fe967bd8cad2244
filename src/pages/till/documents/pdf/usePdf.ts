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
  const abortController = new AbortController()

  async function load() {
    fault.value = undefined
    percent.value = 0
    try {
      const reader = import('./pdfReader')
      // The reader is waited for below. Without this line an earlier error would be reported as unhandled.
      reader.catch(() => {})
      const blob = await download(reachable(address), (now) => (percent.value = now), abortController.signal)
      if (!(await isPdf(blob))) return void (fault.value = 'noPdf')
      const opened = await (await reader).readPdf(await blob.arrayBuffer())
      if (abortController.signal.aborted) void opened.destroy()
      else file.value = opened
    } catch (error) {
      if (abortController.signal.aborted) return
      console.warn('PDF:', error)
      fault.value = faults[(error as Error).name] ?? 'notFetched'
    }
  }
  void load()
  onScopeDispose(() => {
    abortController.abort()
    void file.value?.destroy()
  })
  return { file, fault, percent, load }
}
