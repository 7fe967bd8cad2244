import { call, ReportedError, ServerError } from '@/api'
import { toast, withLoading } from '@/platform'
import { useScanner } from '@/scan'
import { findProps, newProp, priceProps, propSearch, useLineAdder, useRequest, type PropSearch } from '@/storeTerminal'

/** Props for everyday use in the shop: scanned from a list, or searched for. */
export function useProps() {
  const request = useRequest('stPropApplicationForm', {
    restriction: { type: 1, goods: (id) => call.get('storeterminal', 'StPropApplicationForm/GetProductIds', { id }) },
  })
  const { bill } = request
  const { t } = bill
  const skuIds = () => request.lines().map(({ skuId }) => Number(skuId))
  const add = useLineAdder('stPropApplicationForm', bill.id)
  let searchValues: PropSearch | undefined

  async function find(code: string) {
    // The prices depend on the customer, who may have changed.
    if (searchValues?.customerId !== Number(bill.header.customerId)) searchValues = await propSearch(bill.header, [])
    const rows = await findProps(searchValues, code, skuIds())
    if (!rows.length) {
      const isThere = request.lines().some(({ productCode }) => productCode === code)
      throw new ServerError(
        isThere ? t('alreadyOnRequest', '{0} 已在单据中', code) : t('noPropWithCode', '没有编码为 {0} 的道具', code),
      )
    }
    return priceProps(
      rows.map((row) => newProp(row, bill.id)),
      searchValues,
    )
  }
  /** Codes are handled one after the other, so that each finds the lines that the one before has added. */
  async function addByCode(code: string) {
    if (!bill.isModifiable) throw new ServerError(t('requestClosed', '单据已提交，不能添加'))
    // Typed quantities are saved first, because the lines are loaded again.
    if (bill.isModified && !(await request.handleSave()))
      throw new ServerError(t('pleaseSaveFirst', '请先保存页面信息'))
    // Blocks typing meanwhile, because the lines are loaded again afterwards, and typed values would be lost.
    const lines = await withLoading(t('findingProps', '商品查询中'), () => find(code))
    // The user has seen the reason.
    if (!(await add(lines))) throw new ReportedError('', 'unknown', 0)
    toast(t('SaveSuccess', '保存成功'))
    await request.openOwn(lines)
  }
  const scanner = useScanner(({ code }) => addByCode(code), { cameraPause: 1000 })

  return {
    ...request,
    openCamera: scanner.openCamera,
    addGoods: () =>
      request.leaveFor('/pages/StoreTerminal/PropsAndMaterials/Base/searchGoods', () =>
        propSearch(bill.header, skuIds()),
      ),
  }
}
