import { computed, reactive, ref } from 'vue'
import { ServerError, useTexts } from '@/api'
import { mayStillArrive, refreshSet, useAttempt, useTyped } from '@/changes'
import { patch, serverTime } from '@/common'
import { dialogs, toast } from '@/platform'
import { refusal, useCodes, type CodeAnswer } from '@/scan'
import { ownOu, transformData, type Applicant } from './application'
import { addGoods, getGoods, getOpenApplications, type Application, type KnownGoods } from './goodsFormApi'
import { useReviewWord } from './useReviewWord'

/** The goods that have been scanned for an organisation, with the applications that were filed for them. */
interface Collected {
  applicant: Applicant
  goods: KnownGoods[]
  /** The applications that were filed. They are what is sent for review. */
  bills: Application[]
  isSaved: boolean
}

/** The codes of goods whose applications were filed in one request. */
interface Filing {
  ouId: number
  codes: string[]
  at: number
}

const reasonOf = (name: string, reason: string) => (reason.includes(name) ? reason : `${name}：${reason}`)

/** Goods that the chain already has, scanned for an organisation. Their applications are filed and sent for review together. */
export function useScannedGoods() {
  const t = useTexts('BasicDataAPP', 'ShopTools')
  const review = useReviewWord(t, (words) => codes.tell(refusal(words, '')))
  const state = reactive<Collected>({ applicant: ownOu(), goods: [], bills: [], isSaved: false })
  const typed = useTyped<Collected>({
    about: 'address',
    held: () => (state.goods.length && !review.isSent() ? { ...state } : undefined),
    question: ['scannedNotSent', '已扫描的商品还没有送审，确定离开吗？'],
    t,
  })
  // Restores the goods first, because codes that are still being looked up are added to them.
  patch(state, typed.takeOwn())
  void typed.resume().then((entries) => patch(state, entries))
  const isRemoving = ref(false)
  const codeOf = ({ qzUploadProductVo }: KnownGoods) => qzUploadProductVo.productCode
  const isFiled = ({ productId }: KnownGoods) =>
    state.bills.some((bill) => Number(bill.productId) === Number(productId))

  function drop({ productId }: KnownGoods) {
    state.goods = state.goods.filter((goods) => goods.productId !== productId)
    state.bills = state.bills.filter((bill) => Number(bill.productId) !== Number(productId))
  }

  function take(goods: KnownGoods | null, code: string, { isTyped }: { isTyped: boolean }): CodeAnswer {
    if (!goods?.productId) return refusal(t('goodsUnknown', '条码或商品编码: {0}不存在', code), code)
    state.isSaved = false
    review.begin()
    const title = goods.qzUploadProductVo.productName
    if (state.goods.some(({ productId }) => productId === goods.productId)) {
      if (!isRemoving.value || isTyped)
        return { sound: 'shortage', title: t('goodsThereAlready', '该商品已添加'), note: title }
      drop(goods)
      return { sound: 'success', title: t('goodsRemoved', '已移除'), note: title }
    }
    if (isRemoving.value) return { sound: 'shortage', title: t('goodsNotListed', '该商品不在列表中'), note: title }
    state.goods.push(goods)
    return { sound: 'success', title, note: code, count: state.goods.length }
  }

  let isTyped = false
  const codes = useCodes<KnownGoods | null, { isTyped: boolean }>({
    storageName: 'ouGoods',
    endsWithSignIn: true,
    context: () => ({ isTyped }),
    take,
    async lookUp(code) {
      if (!state.applicant.id) throw new ServerError(t('ouFirst', '请选择提交组织'))
      return getGoods(code)
    },
  })
  /** Handles a typed code. While goods are being removed, those with this code are removed without a request. */
  function handleQuery(text: string) {
    const goodsToRemove = isRemoving.value && state.goods.find((goods) => codeOf(goods) === text.trim())
    if (goodsToRemove) {
      drop(goodsToRemove)
      return codes.tell({
        sound: 'success',
        title: t('goodsRemoved', '已移除'),
        note: goodsToRemove.qzUploadProductVo.productName,
      })
    }
    isTyped = true
    codes.handleQuery(text)
    isTyped = false
  }

  const filing = useAttempt<Filing, Awaited<ReturnType<typeof addGoods>>>({
    name: () => `ouGoods:${state.applicant.id}`,
    async find({ ouId, codes: filedCodes, at }) {
      const basGoods = await getOpenApplications(ouId, filedCodes)
      if (!basGoods.length) return 'missing'
      // The gateway files applications one after the other, so some may still be missing; others may have been refused.
      return basGoods.length < filedCodes.length && mayStillArrive(at) ? 'open' : { result: { basGoods } }
    },
    t,
  })

  /** Files the remaining applications and returns the refused ones; undefined if the outcome is unknown. */
  async function fileAll() {
    const earlierOutcome = await filing.settle()
    if (earlierOutcome === 'open') return undefined
    if (earlierOutcome !== 'missing') state.bills.push(...(earlierOutcome.result.basGoods ?? []))
    const unsaved = state.goods.filter((goods) => !isFiled(goods))
    if (!unsaved.length) return []
    const { applicant } = state
    const outcome = await filing.send(
      () => ({ ouId: applicant.id, codes: unsaved.map(codeOf), at: serverTime().getTime() }),
      () => addGoods(unsaved.map((goods) => transformData(goods, applicant))),
    )
    if (!outcome) return undefined
    state.bills.push(...(outcome.result.basGoods ?? []))
    return outcome.result.failedGoods ?? []
  }

  const onBtnTap = codes.step(async () => {
    if (!state.goods.length) return toast(t('noGoodsYet', '商品数据不能为空'))
    const refusedGoods = await fileAll()
    if (!refusedGoods) return
    state.isSaved = true
    refreshSet()
    if (!refusedGoods.length) return toast(t('SaveSuccess', '保存成功'))
    // Refused goods are removed from the list, and a dialog shows the reasons until the user closes it.
    const namesByCode = new Map(state.goods.map((goods) => [codeOf(goods), goods.qzUploadProductVo.productName]))
    state.goods = state.goods.filter((goods) => !refusedGoods.some(({ productCode }) => productCode === codeOf(goods)))
    await dialogs.alert({
      title: t('goodsRefused', '{0} 个商品没有通过', refusedGoods.length),
      content: refusedGoods
        .map(({ productCode, regMsg }) => reasonOf(namesByCode.get(productCode) ?? productCode, regMsg.join(',')))
        .join('\n'),
    })
  })

  async function sendAuditHandler() {
    if (!state.isSaved || !state.bills.length) return toast(t('saveFirst', '请先保存'))
    await review.send(state.bills)
  }

  return {
    t,
    state,
    isRemoving,
    isFiled,
    drop,
    onBtnTap,
    sendAuditHandler,
    codes: { ...codes, handleQuery },
    /** The organisation that applies. Another one needs new applications for the goods on the list. */
    applicant: computed({
      get: () => state.applicant,
      set(applicant: Applicant) {
        const isSame = applicant.id === state.applicant.id
        patch(state, { applicant, ...(!isSame && { bills: [], isSaved: false }) })
      },
    }),
  }
}
