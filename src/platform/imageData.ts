import { download } from './http'

/**
 * The pixels of a picture drawn at this size, with four bytes each for red, green, blue and alpha.
 * `file` is a picked file, or the address of a file on this device.
 */
export async function getImageDataFromFilePath(file: Blob | string, width: number, height: number): Promise<ImageData> {
  const picture = await createImageBitmap(typeof file === 'string' ? await download(file, () => {}) : file)
  const surface = document.createElement('canvas')
  surface.width = width
  surface.height = height
  const pen = surface.getContext('2d')
  if (!pen) throw new Error('创建canvas失败')
  pen.drawImage(picture, 0, 0, width, height)
  picture.close()
  return pen.getImageData(0, 0, width, height)
}

/** The pixels of a picture on the network, whose host must allow reading it (CORS). Returns only the bytes. */
export async function getImageDataFromURL(address: string, width: number, height: number) {
  const file = await download(address, () => {})
  return (await getImageDataFromFilePath(file, width, height)).data
}

/** For callers that can go on without the picture: a failure is logged as well as thrown. */
export async function processNetworkImage(address: string, width: number, height: number) {
  try {
    return await getImageDataFromURL(address, width, height)
  } catch (error) {
    console.error('图片处理失败:', error)
    throw error
  }
}
