import { uploadedFiles } from '../../pictures'
import { refuse, service } from '../../service'

/** Stores files of any kind. Tests find them in the world, under "files". */
export default service('everybody', {
  async Upload({ body, world }) {
    const { fileName, ...parts } = (body ?? {}) as { fileName?: string; [part: string]: unknown }
    // The field of the file has different names.
    const file = Object.values(parts).find((part) => part instanceof File)
    if (!file) refuse('请选择文件')
    const bytes = await file.arrayBuffer()
    // The number is given after reading, since several files may arrive at the same time.
    const files = uploadedFiles(world)
    const fileKey = `files/${files.size + 1}/${fileName ?? file.name}`
    files.set(fileKey, bytes)
    return [{ isSuccess: true, sourceFileName: fileName ?? file.name, fileKey, fileSize: file.size }]
  },
  GetSignedUrl: ({ input, origin }) => ({
    previewUrl: `${origin}/pictures/${String(input.key).split('/').map(encodeURIComponent).join('/')}`,
  }),
})
