import { patch } from '@/common'
import { askWorker } from '@/platform/worker'

/** The decoder runs in a worker: the security policy of the page itself forbids it. It is kept for the next code. */
let decoder: Promise<Worker> | undefined

async function start() {
  const worker = new Worker(new URL('./decoder.ts', import.meta.url), { type: 'module' })
  try {
    await askWorker(worker)
    return worker
  } catch (error) {
    worker.terminate()
    decoder = undefined
    throw error
  }
}

export async function makeReader() {
  const worker = await (decoder ??= start())
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })!

  return function readCode(video: HTMLVideoElement) {
    const { videoWidth: width, videoHeight: height } = video
    // The camera hasn't shown anything yet, or has gone.
    if (!width || !height) return Promise.resolve(undefined)
    if (canvas.width !== width || canvas.height !== height) patch(canvas, { width, height })
    context.drawImage(video, 0, 0)
    const picture = context.getImageData(0, 0, width, height)
    return askWorker<string | undefined>(worker, picture, [picture.data.buffer])
  }
}
