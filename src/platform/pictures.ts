/** Makes a photo small enough to upload: a JPEG whose longest side has at most `longest` pixels. */
export async function shrinkPicture(picture: Blob, longest: number): Promise<Blob> {
  const address = URL.createObjectURL(picture)
  try {
    const image = new Image()
    image.src = address
    await image.decode()
    const scale = Math.min(1, longest / Math.max(image.naturalWidth, image.naturalHeight))
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(image.naturalWidth * scale)
    canvas.height = Math.round(image.naturalHeight * scale)
    const pen = canvas.getContext('2d')!
    // JPEG has no transparency: without a white background it would turn black.
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, canvas.width, canvas.height)
    pen.drawImage(image, 0, 0, canvas.width, canvas.height)
    const small = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.85))
    if (!small) throw new Error('The picture could not be drawn')
    return small
  } catch (error) {
    throw new Error('无法读取这张图片，请换一张', { cause: error })
  } finally {
    URL.revokeObjectURL(address)
  }
}
