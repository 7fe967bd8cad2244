import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url'

const formats = [
  'ean_13',
  'ean_8',
  'upc_a',
  'upc_e',
  'code_128',
  'code_39',
  'code_93',
  'itf',
  'codabar',
  'qr_code',
  'data_matrix',
] as const

/** The decoder comes from our own server: left to itself the package asks one on the internet. */
export async function makeReader() {
  await prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })
  const detector = new BarcodeDetector({ formats: [...formats] })

  /** The code that the camera is aimed at: among several on a shelf the one nearest to the middle. */
  return async function readCode(video: HTMLVideoElement) {
    const found = await detector.detect(video)
    const fromMiddle = ({ boundingBox: box }: (typeof found)[number]) =>
      Math.hypot(box.x + box.width / 2 - video.videoWidth / 2, box.y + box.height / 2 - video.videoHeight / 2)
    return found.sort((one, other) => fromMiddle(one) - fromMiddle(other))[0]?.rawValue
  }
}
