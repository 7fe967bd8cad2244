import { getImageDataFromFilePath } from '@/platform'

/** A picture in dots: `width` is the number of bytes in a row, with eight dots in each. */
export interface Raster {
  width: number
  rows: number
  bytes: Uint8Array
}

/** The longest side of a picture that a narrow receipt printer takes. */
const maxSide = 240

const grayPixle = (red: number, green: number, blue: number) => 0.299 * red + 0.587 * green + 0.114 * blue

/** Dark pixels become dots; the rest of the last byte of a row stays white. */
export function rasterOf({ width, height, data }: Pick<ImageData, 'width' | 'height' | 'data'>): Raster {
  const perRow = Math.ceil(width / 8)
  const bytes = new Uint8Array(perRow * height)
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++) {
      const at = (row * width + column) * 4
      const isDark = data[at + 3] > 127 && grayPixle(data[at], data[at + 1], data[at + 2]) < 180
      if (isDark) bytes[row * perRow + (column >> 3)] |= 0x80 >> (column & 7)
    }
  }
  return { width: perRow, rows: height, bytes }
}

/** Scales a picture to the size that the printer takes. An unreadable picture is left out of the receipt. */
export async function rasterOfPicture(base64: string): Promise<Raster | undefined> {
  try {
    const file = new Blob([Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))])
    const { width, height } = await sizeOf(file)
    const scale = maxSide / Math.max(width, height)
    return rasterOf(
      await getImageDataFromFilePath(file, Math.round(width * scale), Math.max(1, Math.round(height * scale))),
    )
  } catch (error) {
    console.warn('picture on a receipt', error)
    return undefined
  }
}

async function sizeOf(file: Blob) {
  const picture = await createImageBitmap(file)
  const { width, height } = picture
  picture.close()
  return { width, height }
}
