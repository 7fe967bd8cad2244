import { among, fitting, from, like, newestFirst, until } from '../../engine/list'
import { paged, refuse, service, type Fields } from '../../service'
import { ownDeliveries, saveFeedback, submitFeedback } from '../../storeTerminal/feedbacks'

const rules = {
  billNo: like('billNo', 'sBillNo', 'waybillCode'),
  waybillCode: like('waybillCode'),
  ouIds: among('ouId'),
  shopIds: among('shopId'),
  signedStatus: among('signedStatus'),
  stockIds: among('stockId'),
  startTime: from('createdTime'),
  endTime: until('createdTime'),
  checkStartTime: from('checkTime'),
  checkEndTime: until('checkTime'),
}

const lastSaved = ({ steps }: Fields) => Date.parse(steps?.at(-1)?.createdTime ?? 0)
const byLastSave = (found: Fields[]) => found.sort((one, other) => lastSaved(other) - lastSaved(one))

/** Feedback of shops on deliveries. */
export default service(['APP-StoreTerminal'], {
  GetWaitSignedList: (request) =>
    paged(
      newestFirst(
        fitting(
          ownDeliveries(request)
            .filter(({ feedback }) => !feedback)
            .map(({ row }) => row),
          request.input,
          rules,
        ),
      ),
      request.input,
    ),
  GetSignedList: (request) =>
    paged(
      newestFirst(
        fitting(
          ownDeliveries(request)
            .filter(({ feedback }) => feedback)
            .map(({ row }) => row),
          request.input,
          { ...rules, checkStatusLst: among('checkStatus') },
        ),
      ),
      request.input,
    ),
  /** The feedback on a request that was saved last, whichever of its deliveries that is about. */
  GetInfo: (request) =>
    byLastSave(
      ownDeliveries(request)
        .flatMap(({ feedback }) => feedback ?? [])
        .filter(({ sbillCode }) => sbillCode === request.input.sbillCode),
    )[0] ?? null,
  CreateOrder: saveFeedback,
  UpdateOrder: saveFeedback,
  Audit: (request) =>
    submitFeedback(
      request,
      ownDeliveries(request).find(({ feedback }) => feedback?.id === Number(request.input.id))?.feedback,
      1,
    ),
  /** Submits the latest complaint of a request. Normal feedback needs no review. */
  UpdateStatus(request) {
    const openComplaints = ownDeliveries(request)
      .flatMap(({ feedback }) => feedback ?? [])
      .filter(
        ({ sbillCode, signedStatus, checkStatus }) =>
          sbillCode === request.input.sbillCode && Number(signedStatus) === 2 && [0, 2].includes(checkStatus),
      )
    return submitFeedback(request, byLastSave(openComplaints)[0], 3)
  },
  DeletePhoto(request) {
    const { feedback } =
      ownDeliveries(request).find((one) =>
        one.feedback?.attachList.some(({ id }: { id: number }) => id === Number(request.input.id)),
      ) ?? refuse('照片不存在')
    if (![0, 2].includes(feedback!.checkStatus)) refuse('签收反馈单不能修改')
    feedback!.attachList = feedback!.attachList.filter(({ id }: { id: number }) => id !== Number(request.input.id))
  },
})
