import { uploadedPictures } from '../../pictures'
import { refuse, service, type Request } from '../../service'

/** How the files of these pictures begin, in Latin-1. */
const marks = { jpeg: /^\xff\xd8\xff/, png: /^\x89PNG\r\n/, gif: /^GIF8/, webp: /^RIFF....WEBP/s }
const kindOf = (bytes: ArrayBuffer) => {
  const begin = Buffer.from(bytes.slice(0, 12)).toString('latin1')
  return Object.entries(marks).find(([, mark]) => mark.test(begin))?.[0]
}

async function keep({ body, world }: Request, megabytes: number) {
  const { file } = (body ?? {}) as { file?: unknown }
  if (!(file instanceof File)) refuse('请选择图片')
  if (file.size > megabytes * 1024 * 1024) refuse(`图片不能超过${megabytes}MB`)
  const bytes = await file.arrayBuffer()
  // The content decides the type, whatever the file's name says.
  const kind = kindOf(bytes) ?? refuse('请选择图片')
  // The number is given after reading, since several pictures may arrive at the same time.
  const pictures = uploadedPictures(world)
  const imagePath = `upload/${pictures.size + 1}.${kind}`
  pictures.set(imagePath, { type: `image/${kind}`, bytes })
  return [{ isSuccess: true, imagePath, sourceFileName: file.name }]
}

export default service('everybody', {
  UploadImage: (request) => keep(request, 5),
  /** The chain's own call, for photos of its documents. */
  UploadImageAndCompress: (request) => keep(request, 10),
})
