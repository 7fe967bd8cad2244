import { reactive, watch } from 'vue'
import { call, pictureUrl, showError, upload } from '@/api'
import { isSame, useAttempt, useTyped, type Found } from '@/changes'
import { dateText, patch } from '@/common'
import { tellFailure } from '@/components'
import { pageAddress, toast, usePage, withLoading } from '@/platform'
import { useTillTexts } from '@/pos/counter'
import { openDay, till } from '@/pos/sale'
import { endDays, handoverPage, handoversSince, coversDay, leaveShift } from '@/pos/shift'
import type { TillLogin } from '@/store'
import { newHandover, type Handover } from './handover'
import { getcreatData } from './stock'
import { useTakings } from './useTakings'

type Made = Pick<Handover, 'id' | 'saleDate'>

/** Hands over what a shift took on one day, by default the till's today: its takings, the stock, and who signs for them. */
export function useHandover() {
  const t = useTillTexts()
  const { stack, query } = usePage()
  const { login, day } = openDay(query.json<TillLogin>('login'), query.id('day') || undefined)
  const handover = reactive(newHandover(login))
  const view = reactive({
    isLoaded: false,
    failed: undefined as unknown,
    isWithoutMembers: false,
    signatureAreaStatus: false,
    isDone: false,
  })
  const { span, coveringHandover, getReceiptData } = useTakings({ login, day }, handover, view, t)
  let stock: ReturnType<typeof getcreatData> | undefined
  const { counterId, shiftId } = till(login)
  // A colleague at another counter may have handed over, too: what this till sells now belongs to another shift.
  watch(coveringHandover, (existing) => existing && shiftId === till().shiftId && leaveShift(day))
  const name = `handover:${counterId}:${shiftId}:${dateText(day, 'Y-m-d')}`
  /** A signature is only valid for the sums that were signed. */
  const typed = useTyped({
    about: () => name,
    held() {
      const { remark, signatureContent, sdPosShiftHandoverPaymentDtlDtos: sums } = handover
      return view.isDone || !(remark || signatureContent) ? undefined : { remark, signatureContent, sums }
    },
    t,
  })
  const attempt = useAttempt<string, Made>({
    name,
    async find(billCode): Promise<Found<Made>> {
      const found = (await handoversSince({ login, day }, billCode)).find((one) => one.billCode === billCode)
      return found ? { result: found } : 'missing'
    },
    t,
    texts: {
      doing: ['handingOver', '正在交班'],
      open: ['handoverUnanswered', '没有收到结果。再次提交时会先查找这张交班单，不会重复交班'],
    },
  })

  async function load() {
    view.failed = undefined
    try {
      // The number stays, because the handover is found by it.
      const ask = () =>
        Promise.all([
          handover.billCode || call.post<string>('retailPort', 'SdPosOrder/GetBillCode?billCodeTpye=4'),
          getReceiptData(),
        ])
      const [billCode] = await (view.isLoaded ? withLoading(t('LoadingText', '加载中'), ask) : ask())
      patch(handover, { billCode })
      const entries = await typed.resume()
      if (entries) handover.remark = entries.remark
      if (entries && isSame(entries.sums, handover.sdPosShiftHandoverPaymentDtlDtos))
        handover.signatureContent = entries.signatureContent
      view.isLoaded = true
    } catch (error) {
      if (view.isLoaded) return showError(error)
      view.failed = error
      tellFailure(error)
    }
  }

  /** The stock is read while the cashier signs. */
  function sign() {
    stock = getcreatData()
    // An error is reported where the stock is waited for. Without this line it would be reported as unhandled as well.
    stock.catch(() => {})
    view.signatureAreaStatus = true
  }

  /** Whether the sums are still those that were signed: others may have sold or handed over since. */
  async function sumsHold() {
    const signedSums = JSON.stringify(handover.sdPosShiftHandoverPaymentDtlDtos)
    await getReceiptData(true)
    if (coveringHandover.value) {
      view.signatureAreaStatus = false
      toast(
        t(
          'shiftIsHandedOver',
          '本班次已交班：{0}',
          `${coveringHandover.value.billCode} ${coveringHandover.value.cashierName}`,
        ),
      )
      return false
    }
    if (signedSums === JSON.stringify(handover.sdPosShiftHandoverPaymentDtlDtos)) return true
    toast(t('sumsHaveChanged', '收款有变化，合计已更新，请核对后再次确认'))
    // What was sold since has left the stock, too.
    sign()
    handover.signatureContent = ''
    return false
  }

  async function uploadSignature(picture: Blob) {
    try {
      const [{ imagePath }] = await upload<{ imagePath: string }[]>('image', 'ImageUpload/UploadImage', picture, {
        name: 'signature.png',
        quiet: true,
      })
      handover.signatureContent = `${pictureUrl(imagePath)}@${handover.cashierName}`
      view.signatureAreaStatus = false
      return true
    } catch {
      toast(t('SystemTips10', '图片上传失败'))
      return false
    }
  }

  async function stockOfNow() {
    stock ??= getcreatData()
    return stock.catch((error) => {
      stock = undefined
      throw error
    })
  }

  const show = (id: number) => stack.open(pageAddress(handoverPage, { id }))

  async function creatData() {
    let lines: Awaited<ReturnType<typeof getcreatData>>
    const outcome = await attempt.send(
      async () => {
        lines = await stockOfNow()
        return handover.billCode
      },
      async () => {
        // The remark tells later readers what the sums lack.
        const lacks = view.isWithoutMembers && t('withoutDeposits', '会员系统没有应答，合计里没有会员充值')
        const remark = [handover.remark, lacks].filter(Boolean).join('；')
        const record = JSON.stringify({ ...handover, remark, id: 0 })
        const body = new Blob([record.slice(0, -1), ',"sdPosShiftHandoverStockDtos":', lines, '}'], {
          type: 'application/json',
        })
        const { id } = await call.post<{ id: number }>('retailPort', 'SdPosShiftHandover/Create', body)
        return { id, saleDate: handover.saleDate }
      },
    )
    return outcome?.result
  }

  async function end({ id, saleDate }: Made, billCode: string) {
    view.isDone = true
    const now = openDay(login, day)
    if (coversDay({ saleDate }, now)) endDays(now)
    coveringHandover.value = { id, billCode, cashierName: handover.cashierName }
    await show(id)
  }

  /** Hands over with this signature, or with the one that is stored already. */
  async function finish(picture?: Blob) {
    if (!picture && !handover.signatureContent) return toast(t('signFirst', '请先签名'))
    const earlier = await attempt.settle()
    if (earlier === 'open') return
    if (earlier !== 'missing') return end(earlier.result, earlier.note)
    try {
      const isSigned = await withLoading(
        t('handingOver', '正在交班'),
        async () => (await sumsHold()) && (!!handover.signatureContent || uploadSignature(picture!)),
      )
      const made = isSigned && (await creatData())
      if (made) await end(made, handover.billCode)
    } catch (error) {
      showError(error)
    }
  }

  return { handover, view, span, coveringHandover, load, sign, finish, show }
}
