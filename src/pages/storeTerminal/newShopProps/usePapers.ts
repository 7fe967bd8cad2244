import { shallowRef, type Ref } from 'vue'
import { showError } from '@/api'
import { useSeen } from '@/changes'
import { asPrivateFiles, faultOfFile, useUploads, type StoredFile } from '@/files'
import { dialogs, withLoading } from '@/platform'
import type { useRequest } from '@/storeTerminal'
import { loadPapers, mostFiles, paperFacts, post, type Paper } from './decoration'

/** The drawings and photos of a request. Each change is stored at once. */
export function usePapers(bill: ReturnType<typeof useRequest>['bill'], isClosed: Ref<boolean>) {
  const { t } = bill
  const papers = shallowRef<Paper[]>([])
  const papersRead = useSeen<Paper[]>((files) => paperFacts(files, t))

  const uploads = useUploads<StoredFile, number>({
    service: asPrivateFiles,
    room: (group) => mostFiles - papers.value.filter(({ fileType }) => fileType === group).length,
    full: () => t('attachments6', '附件上传不超过12个！'),
    faultOf: (file) => {
      const fault = faultOfFile(file)
      return fault && t(...fault)
    },
    async keep(stored, fileType) {
      await store(stored.map((file) => ({ ...file, propMatReqId: 0, fileType, remark: '', id: 0 })))
    },
  })
  async function store(reqObjLst: Partial<Paper>[]) {
    await post('AddOrUpdateReqContent', { checkOpinion: '', reqObjLst, id: bill.id })
    await reloadPapers(reqObjLst)
  }
  /**
   * Loads the files again. The user's own changes count as seen, but those that a colleague has made meanwhile don't.
   */
  async function reloadPapers(ownPapers: Partial<Paper>[] = []) {
    const papersBefore = papers.value
    const currentPapers = (papers.value = await loadPapers(bill.id))
    const typed = currentPapers.flatMap((paper) =>
      ownPapers.some(({ fileUrl }) => fileUrl === paper.fileUrl)
        ? paper
        : papersBefore.filter(({ id }) => id === paper.id),
    )
    papersRead.noteSave({ typed, sent: currentPapers, now: currentPapers })
  }
  const mayChangePapers = () => !isClosed.value && bill.can('Send')

  async function delUploadFile(file: StoredFile) {
    if (
      !mayChangePapers() ||
      !(await dialogs.destroy(t('sureDeleteFile', '确认删除文件{0}？', file.fileName), t('Delete', '删除')))
    )
      return
    try {
      await withLoading(t('PendingDeletion', '删除中'), () =>
        post('DeleteReqContent', { id: bill.id, objIds: [file.id] }),
      )
      await reloadPapers()
    } catch (error) {
      showError(error)
    }
  }

  async function saveRemark({ fileType, fileName, fileUrl, id }: Paper, remark: string) {
    if (!bill.can('Send')) return false
    try {
      await withLoading(t('saving', '保存中'), () =>
        store([{ propMatReqId: bill.id, fileType, fileName, fileUrl, id, remark }]),
      )
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  return { papers, papersRead, uploads, mayChangePapers, delUploadFile, saveRemark }
}
