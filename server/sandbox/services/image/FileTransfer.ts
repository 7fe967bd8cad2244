import { refuse, service } from '../../service'

/** Keeps files of any kind; what was sent can be seen in the world, under "files". */
export default service({
  async Upload({ body, world }) {
    const { file, fileName } = (body ?? {}) as { file?: unknown; fileName?: string }
    if (!(file instanceof File)) refuse('请选择文件')
    const bytes = await file.arrayBuffer()
    // Numbered once it is read: several may come at a time.
    const files = world.keep('files', () => new Map<string, ArrayBuffer>())
    const fileKey = `files/${files.size + 1}/${fileName ?? file.name}`
    files.set(fileKey, bytes)
    return [{ isSuccess: true, sourceFileName: fileName ?? file.name, fileKey, fileSize: file.size }]
  },
  GetSignedUrl: ({ input, origin }) => ({ previewUrl: `${origin}/pictures/${input.key}` }),
})
