import { upload } from '@/api'
import { shrinkPicture } from '@/platform'

/** Uploads the picture of a style, and returns its path. */
export async function uploadStylePicture(picture: File) {
  const smallPicture = await shrinkPicture(picture, 2000)
  const uploadedFiles = await upload<{ imagePath: string }[]>('image', 'ImageUpload/UploadImage', smallPicture, {
    name: `${picture.name.replace(/\.\w+$/, '')}.jpg`,
    fields: { chunk: '0', uploadDirectory: 'MD' },
    quiet: true,
  })
  return uploadedFiles.map(({ imagePath }) => imagePath)
}
