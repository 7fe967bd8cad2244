import { uploadedPictures } from '../../pictures'
import { refuse, service } from '../../service'

export default service(['guider'], {
  async UploadFile({ body, world, origin }) {
    const { file } = (body ?? {}) as { file?: unknown }
    if (!(file instanceof File) || !/^image\/(jpeg|png|webp|gif)$/.test(file.type)) refuse('请选择图片')
    const bytes = await file.arrayBuffer()
    const filePath = `guide/${uploadedPictures(world).size + 1}.${file.type.split('/')[1]}`
    uploadedPictures(world).set(filePath, { type: file.type, bytes })
    return { host: `${origin}/pictures/`, files: [{ filePath }] }
  },
})
