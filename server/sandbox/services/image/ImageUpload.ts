import { uploadedPictures } from '../../pictures'
import { refuse, service, type Request } from '../../service'

async function keep({ body, world }: Request, megabytes: number) {
  const { file } = (body ?? {}) as { file?: unknown }
  if (!(file instanceof File) || !/^image\/(jpeg|png|webp|gif)$/.test(file.type)) refuse('请选择图片')
  if (file.size > megabytes * 1024 * 1024) refuse(`图片不能超过${megabytes}MB`)
  const bytes = await file.arrayBuffer()
  // The number is given after reading, since several pictures may arrive at the same time.
  const pictures = uploadedPictures(world)
  const imagePath = `upload/${pictures.size + 1}.${file.type.split('/')[1]}`
  pictures.set(imagePath, { type: file.type, bytes })
  return [{ isSuccess: true, imagePath, sourceFileName: file.name }]
}

export default service('everybody', {
  UploadImage: (request) => keep(request, 5),
  /** The chain's own, for photos of its documents. */
  UploadImageAndCompress: (request) => keep(request, 10),
})
