import { answerWith } from '@/platform/worker'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import wasm from 'zxing-wasm/writer/zxing_writer.wasm?url'

prepareZXingModule({ overrides: { locateFile: () => wasm } })

answerWith(async (text: string) => (await writeBarcode(text, { format: 'QRCode' })).svg)
