import { answerWith } from '@/platform/worker'
import { prepareZXingModule, readBarcodes, type ReaderOptions } from 'zxing-wasm/reader'
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url'

const options: ReaderOptions = {
  textMode: 'Plain',
  formats: ['EAN13', 'EAN8', 'UPCA', 'UPCE', 'Code128', 'Code39', 'Code93', 'ITF', 'Codabar', 'QRCode', 'DataMatrix'],
}
/** Loads the decoder from our own server: by default the package loads it from the internet. */
const ready = prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })

/** The code that the camera is aimed at: among several on a shelf the one nearest to the middle. */
async function codeIn(picture: ImageData) {
  const barcodes = await readBarcodes(picture, options)
  const fromMiddle = ({ position: { topLeft, bottomRight } }: (typeof barcodes)[number]) =>
    Math.hypot(topLeft.x + bottomRight.x - picture.width, topLeft.y + bottomRight.y - picture.height)
  return barcodes.sort((one, other) => fromMiddle(one) - fromMiddle(other))[0]?.text
}

answerWith(async (picture?: ImageData) => {
  await ready
  return picture && codeIn(picture)
})
