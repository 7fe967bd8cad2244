import { download } from '@/platform'

interface Poster {
  background?: string
  face?: string
  code: string
  name: string
  hint: string
}
const [width, height] = [1080, 1600]
const loadPicture = async (address: string) => createImageBitmap(await download(address, () => {}))
/** Loads a picture that the poster can do without: its background, or the guide's face. */
const loadOptionalPicture = (address?: string) => (address ? loadPicture(address).catch(() => undefined) : undefined)

/** An invitation as one picture, to be sent or printed. */
export async function drawPoster({ background, face, code, name, hint }: Poster): Promise<Blob> {
  const [backgroundImage, faceImage, qrCode] = await Promise.all([
    loadOptionalPicture(background),
    loadOptionalPicture(face),
    loadPicture(code),
  ])
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const pen = canvas.getContext('2d')!
  pen.fillStyle = '#dbe6fe'
  pen.fillRect(0, 0, width, height)
  if (backgroundImage) {
    const scale = Math.max(width / backgroundImage.width, height / backgroundImage.height)
    const [wide, high] = [backgroundImage.width * scale, backgroundImage.height * scale]
    pen.drawImage(backgroundImage, (width - wide) / 2, (height - high) / 2, wide, high)
  }
  const write = (text: string, y: number, size: number, color: string) => {
    pen.font = `${size}px sans-serif`
    pen.fillStyle = color
    pen.fillText(text, width / 2, y, 720)
  }
  pen.textAlign = 'center'
  // The code must be read from any background.
  pen.fillStyle = '#fff'
  pen.fillRect(140, 250, 800, 1100)
  pen.save()
  pen.beginPath()
  pen.arc(width / 2, 400, 90, 0, 2 * Math.PI)
  pen.clip()
  if (faceImage) pen.drawImage(faceImage, width / 2 - 90, 310, 180, 180)
  else {
    pen.fillStyle = '#eaf0ff'
    pen.fillRect(width / 2 - 90, 310, 180, 180)
    write(name.slice(0, 1), 432, 88, '#1d4ed8')
  }
  pen.restore()
  write(name, 570, 52, '#1a2233')
  pen.drawImage(qrCode, 240, 620, 600, 600)
  write(hint, 1290, 36, '#5b6478')
  const poster = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
  if (!poster) throw new Error('The poster could not be drawn')
  return poster
}
