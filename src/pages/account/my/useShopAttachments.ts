import { ref } from 'vue'
import { call } from '@/api'
import { kept } from '@/store'

/** Business licence, identity card, photo and contract. */
const needed = [1, 2, 3, 4]

/** Whether the files of the user's shop are complete, for users who may see them. */
export function useShopAttachments() {
  const attachment = ref(false)
  /** Unknown until the files were read. */
  const uploadStoreAttachments = ref<string>()

  async function GetShopPermission() {
    try {
      const rights = await call.get<{ Attachment?: boolean } | null>(
        'basicPort',
        'ModuleManagement/GetButtonPermission?url=shop',
        undefined,
        { quiet: true },
      )
      attachment.value = rights?.Attachment === true
      if (!attachment.value) return
      const files =
        (await call.get<{ attachmentType: number }[] | null>(
          'basicPort',
          'ShopManagement/GetShopAttachment',
          { id: kept.CurrentShopID.get() },
          { quiet: true },
        )) ?? []
      const kinds = new Set(files.map(({ attachmentType }) => Number(attachmentType)))
      uploadStoreAttachments.value = needed.every((kind) => kinds.has(kind)) ? '' : '未上传'
    } catch (error) {
      console.error(error)
    }
  }
  return { attachment, uploadStoreAttachments, GetShopPermission }
}
