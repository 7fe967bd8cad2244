import { upload } from '@/api'
import { shrinkPicture } from '@/platform'

/** Uploads a picture to the guide service, and returns its public address. */
export async function uploadPicture(picture: File) {
  const file = await shrinkPicture(picture, 1600)
  const { host, files } = await upload<{ host: string; files: { filePath: string }[] }>(
    'wx',
    'WxMediaTempManagement/UploadFile',
    file,
    { name: `${picture.name.replace(/\.\w+$/, '')}.jpg` },
  )
  return host + files[0].filePath
}
