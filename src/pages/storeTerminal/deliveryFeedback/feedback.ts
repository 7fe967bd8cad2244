import { call, upload, type Text } from '@/api'
import type { UploadService, StoredFile } from '@/files'
import { shrinkPicture } from '@/platform'
import type { RecordRow } from '@/records'
import { kept } from '@/store'

/** Goods of a request that were delivered to a shop, with the shop's feedback. */
export interface Arrival {
  sBillNo: string
  invCode: string
  billNo: string
  ouId: number
  saleDnCode: string
  inQty: number
  reqQty: number
  waybillCode: string
  shopName: string
  createdTime: string
  signedStatus?: number
  /** Missing until there is feedback; 0 saved, 1 passed, 2 rejected, 3 sent for review, 4 not accepted. */
  checkStatus?: number
  checkStatusStr?: string
}

export interface Feedback {
  id: number
  invCode: string
  sbillCode: string
  /** 0 until it is chosen. */
  signedStatus: number
  feedback: string
  attachList: StoredFile[]
  checkStatus?: number
  /**
   * Whether only the states of this feedback are known, because the service returns the other fields for another part
   * of the same request.
   */
  isApart?: boolean
  [field: string]: unknown
}
/** The states of a feedback. Other records number theirs differently. */
export const checkStates: Record<number, { text: Text; color: 'orange' | 'green' | 'red' }> = {
  0: { text: ['notSubmitted', '未提交'], color: 'orange' },
  1: { text: ['pass', '通过'], color: 'green' },
  2: { text: ['Rejected', '已驳回'], color: 'red' },
  3: { text: ['sodit', '已送审'], color: 'orange' },
  4: { text: ['notEntertained', '不受理'], color: 'red' },
}
/** Whether feedback can be given: there is none yet, or it can still be changed. */
export const isOpenAt = (checkStatus?: number) => checkStatus === undefined || [0, 2].includes(Number(checkStatus))
export const mayChange = ({ isApart, checkStatus }: Feedback) => !isApart && isOpenAt(checkStatus)
export const signed = { normal: 1, abnormal: 2 }

/** The service also makes the photos smaller, and returns their path. */
const asCompressed: UploadService<StoredFile> = {
  async send(photo, progress) {
    const [uploadedPhoto] = await upload<{ sourceFileName: string; imagePath: string }[]>(
      'image',
      'ImageUpload/UploadImageAndCompress',
      await shrinkPicture(photo, 1600),
      {
        name: `${photo.name.replace(/\.\w+$/, '')}.jpg`,
        quiet: true,
        progress,
      },
    )
    if (!uploadedPhoto) throw new Error('')
    return { fileName: uploadedPhoto.sourceFileName, fileUrl: uploadedPhoto.imagePath }
  },
  failureText: (_photo, place) => ['pictureFailed', '第{0}张图片上传失败!', place],
}

export const feedbackRows: RecordRow<Feedback>[] = [
  {
    kind: 'choice',
    label: ['signType', '签收类型'],
    field: 'signedStatus',
    isRequired: () => true,
    choices: [
      { value: signed.normal, text: ['signedNormal', '正常签收'] },
      { value: signed.abnormal, text: ['signedAbnormal', '异常签收'] },
    ],
    faultOf: ({ signedStatus }) => (signedStatus ? undefined : ['chooseSignType', '请选择签收类型']),
  },
  {
    kind: 'pictures',
    label: ['problemPhotos', '问题图片'],
    field: 'attachList',
    most: 6,
    full: ['maximumLimitForUploadingAttachmentsIsSix', '附件上传最大限制6个'],
    service: asCompressed,
    isRequired: ({ signedStatus }) => signedStatus === signed.abnormal,
    missing: ['IssueImageRequired', '异常签收单据问题图片必填'],
    isShown: ({ isApart }) => !isApart,
    takeOff: ({ id }) => call.delete('storeterminal', 'StSignedFeedback/DeletePhoto', { id, ouId: kept.ouId.get() }),
  },
  {
    kind: 'text',
    label: ['feedbackText', '反馈内容'],
    field: 'feedback',
    long: true,
    isShown: ({ isApart }) => !isApart,
  },
]
