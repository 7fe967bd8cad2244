import { branches } from '../world/branches'
import { billCode, billsOf, next } from '../engine/bills'
import { refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { owns } from './requestedSupplies'
import { deliveries, feedbacks, type Delivery } from './deliveries'
import { findRequest, requestKinds, stages } from './requests'

/** 0 saved, 1 passed, 2 rejected, 3 sent for review, 4 not accepted. */
const statusNames = ['未提交', '通过', '已驳回', '已送审', '不受理']

const sum = ({ lines }: Delivery) => lines.reduce((total, { qty }) => total + qty, 0)
const log = (feedback: Fields, userName: string, checkResult: string) =>
  void (feedback.steps ??= []).push({ createdTime: new Date().toISOString(), userName, checkResult, useTime: '' })

/** Passes feedback after a minute, since nobody works at the head office. */
function reviewOverdue(world: World) {
  for (const feedback of feedbacks(world)) {
    if (feedback.checkStatus !== 3 || Date.now() - Date.parse(feedback.sentTime) < 60_000) continue
    feedback.checkStatus = 1
    log(feedback, '张文', '通过')
  }
}

const rowOf = (world: World, delivery: Delivery, feedback?: Fields) => {
  const { lines: _lines, requestId: _id, ...header } = delivery
  return {
    ...header,
    createdTime: feedback?.createdTime ?? header.createdTime,
    reqQty: sum(delivery),
    inQty: sum(delivery),
    invCode: delivery.billNo,
    stockId: branches(world).find(({ id }) => id === delivery.shopId)?.stockId,
    checkTime:
      feedback && ![0, 3].includes(feedback.checkStatus)
        ? (feedback.steps?.at(-1)?.createdTime ?? feedback.createdTime)
        : '',
    ...(feedback && {
      signedStatus: feedback.signedStatus,
      checkStatus: feedback.checkStatus,
      checkStatusStr: statusNames[feedback.checkStatus],
    }),
  }
}

/** The deliveries of the user's shops, with the feedback on each. */
export function ownDeliveries(request: Request) {
  const { world } = request
  // Loading the first requests also creates their deliveries.
  for (const kind of requestKinds) billsOf(world, kind)
  reviewOverdue(world)
  return deliveries(world)
    .filter((delivery) => owns(request, delivery))
    .map((delivery) => {
      const feedback = feedbacks(world).find(({ invCode }) => invCode === delivery.billNo)
      return { delivery, feedback, row: rowOf(world, delivery, feedback) }
    })
}

export function saveFeedback(request: Request) {
  const { user, world } = request
  const sentFeedback = request.body as Fields
  const { delivery, feedback } =
    ownDeliveries(request).find((one) => one.delivery.billNo === sentFeedback.invCode) ?? refuse('没有这张入库单')
  const fault =
    feedback && !Number(sentFeedback.id)
      ? '该单据已签收'
      : feedback && ![0, 2].includes(feedback.checkStatus)
        ? `该签收反馈单已${statusNames[feedback.checkStatus]}，不可更改！`
        : undefined
  if (fault) return { errorCode: 1, errorMsg: fault, data: null }
  if (Number(sentFeedback.signedStatus) === 2 && !sentFeedback.attachList?.length)
    return { errorCode: 1, errorMsg: '异常签收单据问题图片必填', data: null }
  const attachList = (sentFeedback.attachList as Fields[]).map((photo) => ({
    ...photo,
    id: Number(photo.id) || next(world, 'photo'),
  }))
  const record = feedback ?? { id: next(world, 'feedback', 801), createdTime: new Date().toISOString() }
  Object.assign(record, {
    ...sentFeedback,
    id: record.id,
    billCode: feedback?.billCode ?? billCode(world, 'QS'),
    sbillCode: delivery.sBillNo,
    attachList,
    checkStatus: 0,
  })
  if (!feedback) feedbacks(world).push(record)
  log(record, user.userName, '保存')
  return { errorCode: 0, errorMsg: '', data: { id: record.id, checkStatus: 0 } }
}

/** Normal feedback is finished when it is submitted; a complaint has to pass the head office. */
export function submitFeedback(request: Request, feedback: Fields | undefined, checkStatus: 1 | 3) {
  if (!feedback || ![0, 2].includes(feedback.checkStatus)) refuse('签收反馈单不能提交')
  if (checkStatus === 1 && Number(feedback.signedStatus) !== 1) refuse('异常签收需要送审')
  Object.assign(feedback, { checkStatus, sentTime: new Date().toISOString() })
  log(feedback, request.user.userName, statusNames[checkStatus])
  const { world } = request
  const { bill } = findRequest(world, (one) => one.billCode === feedback.sbillCode)
  const all = deliveries(world).filter(({ requestId }) => requestId === bill.id)
  if (
    all.every(({ billNo }) =>
      feedbacks(world).some((one) => one.invCode === billNo && [1, 3].includes(one.checkStatus)),
    )
  )
    bill.stage = stages.signed
}
