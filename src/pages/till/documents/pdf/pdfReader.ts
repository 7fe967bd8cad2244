import { CMapCompressionType, getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf'
import worker from 'pdfjs-dist/legacy/build/pdf.worker.min.js?url'

// This module is loaded with the first PDF: the reader is larger than the app's first page.

/** Maps the character codes of Chinese texts, for files that expect their reader to know them. */
const codes = import.meta.glob<string>(
  '/node_modules/pdfjs-dist/cmaps/{Adobe-CNS1,Adobe-GB1,B5,CNS,ET,GB,HK,UniCNS,UniGB}*.bcmap',
  { query: '?url&no-inline', import: 'default', eager: true },
)
/** The fonts for ticks and bullets. All other text without an embedded font is drawn with the device's fonts. */
const signs = import.meta.glob<string>('/node_modules/pdfjs-dist/standard_fonts/Foxit{Dingbats,Symbol}.pfb', {
  query: '?url&no-inline',
  import: 'default',
  eager: true,
})

async function bytesOf(files: Record<string, string>, name: string) {
  const path = Object.keys(files).find((key) => key.endsWith(`/${name}`))
  const reply = path && (await fetch(files[path]))
  if (!reply || !reply.ok) throw new Error(`"${name}" is missing`)
  return new Uint8Array(await reply.arrayBuffer())
}

class Codes {
  async fetch({ name }: { name: string }) {
    return { cMapData: await bytesOf(codes, `${name}.bcmap`), compressionType: CMapCompressionType.BINARY }
  }
}
class Signs {
  fetch = ({ filename }: { filename: string }) => bytesOf(signs, filename)
}

GlobalWorkerOptions.workerSrc = worker

/** Opens a PDF. Scripts in it don't run. */
export const readPdf = (data: ArrayBuffer) =>
  getDocument({
    data,
    // Version 3 is the last one for Chrome 87. Without this option it would run code from a PDF (CVE-2024-4367).
    isEvalSupported: false,
    CMapReaderFactory: Codes,
    StandardFontDataFactory: Signs,
  }).promise
