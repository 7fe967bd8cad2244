import { expect, test, vi } from 'vitest'
import { createServer } from '../../app'
import { signIn } from '../testing'
import { catalogue } from '../world/catalogue'

const photo = { fileName: '__,__a.jpg', fileUrl: 'a.jpg', attachmentType: 1, remark: '' }
const form = {
  shopId: 11,
  billType: 1,
  renovationCauseName: '新店开业',
  adAreaId: 330102,
  shopArea: 80,
  attachments: [photo],
  positions: [],
}

test('values of a setting that are ticked together are all kept, and later ticks replace them', async () => {
  const office = await signIn(createServer({}), 'office')
  const tick = (...names: string[]) =>
    Promise.all(
      names.map((showValue, index) =>
        office('basicdata:QuickSettings/Save', { paraId: 21, ouId: 3, shopId: 11, paraValue: index + 1, showValue }),
      ),
    )
  const shown = async () =>
    (await office('extend/basicdata:para/setting/shop/config/query', { ouId: 3, paraSettingsId: 2 })).data
      .baseShopConfigs[0].basParaConfigs[0].showValue
  await tick('店铺电话', '会员积分')
  expect(await shown()).toBe('店铺电话、会员积分')
  vi.setSystemTime(Date.now() + 5000)
  await tick('公众号二维码')
  vi.useRealTimers()
  expect(await shown()).toBe('公众号二维码')
})

test('users who work in a shop can apply only for their own organisation', async () => {
  const manager = await signIn(createServer({}), 'manager')
  const refused = '只能为自己的组织申请'
  expect(
    (await manager('extend/basicdata:qz/product/batchAdd', [{ ouId: 31, productCode: 'N1', productName: 'x' }])).data
      .failedGoods,
  ).toEqual([{ productCode: 'N1', regMsg: [refused] }])
  expect(
    await manager('extend/basicdata:bas/pre/shop/add', { preShopInfoVo: { ouId: 31, preShopName: 'x' } }),
  ).toMatchObject({ code: 400, message: refused })
})

test("a renovation report gets only one plan, and can't be changed while it has one", async () => {
  const server = createServer({})
  const [manager, office] = [await signIn(server, 'manager'), await signIn(server, 'office')]
  const apply = 'extend/basicdata:shop/renovation'
  const { data: own } = await manager(`${apply}/addRenovationReport`, form)
  const { data: other } = await manager(`${apply}/addRenovationReport`, { ...form, shopId: 12 })
  expect(other).toBeNull()
  const review = (stage: string, step: string, billCode: number, as = office) =>
    as(`extend/basicdata:auditShopRenovation${stage}/aud/${step}`, { billCode })
  expect((await review('Report', 'audit', own.id, manager)).data).toEqual({ isError: true, message: '您没有审核权限' })
  await review('Report', 'send', own.id, manager)
  await review('Report', 'audit', own.id)
  const detail = async () =>
    (await office(`${apply}/getRenovationReportDetail/${own.id}`, {})).data.basShopRenovationReport

  // A document in effect may still be changed, and is then reviewed again.
  await manager(`${apply}/modifyRenovationReport/${own.id}`, { ...form, shopArea: 90 })
  expect(await detail()).toMatchObject({ status: 0, shopArea: 90, businessStatus: 0 })
  expect((await office(`${apply}/plan/addRenovationPlan`, { reportId: own.id })).message).toContain('未生效')
  await review('Report', 'send', own.id)
  await review('Report', 'audit', own.id)
  const { data: plan } = await office(`${apply}/plan/addRenovationPlan`, { reportId: own.id })
  expect((await office(`${apply}/plan/addRenovationPlan`, { reportId: own.id })).message).toContain(plan.billCode)
  expect(await manager(`${apply}/modifyRenovationReport/${own.id}`, form)).toMatchObject({
    code: 400,
    message: expect.stringContaining('不能修改'),
  })
  expect((await review('Report', 'anti/audit', own.id)).data.isError).toBe(true)
  expect(await detail()).toMatchObject({ status: 4, businessStatus: 4 })

  await review('Plan', 'voided', plan.id)
  expect(await detail()).toMatchObject({ status: 4, businessStatus: 0 })
})

test('a new store is approved after its review, and is then listed once among the shops', async () => {
  const server = createServer({})
  const office = await signIn(server, 'office')
  const store = { ouId: 3, preShopName: '钱江新城店', opAreaId: 11, adAreaId: 330102 }
  const { data } = await office('extend/basicdata:bas/pre/shop/add', {
    preShopInfoVo: store,
    properties: [],
    attachments: [],
  })
  await office('extend/basicdata:qz/auditPreShop/aud/send', { billCode: data.id })
  const state = async () => {
    const { preShopInfoVo } = (await office('extend/basicdata:bas/pre/shop/getDetail', { id: data.id })).data
    return [preShopInfoVo.status, preShopInfoVo.businessStatus]
  }
  const shops = async () =>
    (await office('basicdata:ShopManagement/GetAllShops', { routeName: 'shop', maxResultCount: 99 })).items.filter(
      ({ shopName }: { shopName: string }) => shopName === store.preShopName,
    ).length
  const now = Date.now()
  expect([await state(), await shops()]).toEqual([[1, 0], 0])
  vi.setSystemTime(now + 61_000)
  expect([await state(), await shops()]).toEqual([[4, 0], 0])
  vi.setSystemTime(now + 121_000)
  expect([await shops(), await state(), await shops()]).toEqual([1, [4, 4], 1])
  vi.useRealTimers()
})

test('new goods that were approved for an organisation are on sale in each colour and size', async () => {
  const server = createServer({})
  const office = await signIn(server, 'office')
  const specs = [
    { specCode: 'Color', specValues: ['白', '黑'].map((name) => ({ specValueName: name, specValueCode: name })) },
    { specCode: 'Size', specValues: [{ specValueName: 'M', specValueCode: 'M' }] },
  ]
  const goods = { ouId: 3, operationId: 1, productCode: 'NEW1', productName: '亚麻衬衫', retailPrice: 199, specs }
  const { data } = await office('extend/basicdata:qz/product/batchAdd', [goods])
  const [{ id: billCode }] = data.basGoods
  await office('extend/basicdata:qz/auditProduct/aud/send', { billCode })
  vi.setSystemTime(Date.now() + 121_000)
  const { items } = await office('basicdata:ProductManagement/GetListByCondition', { searchKey: 'NEW1' })
  vi.useRealTimers()
  expect(items).toMatchObject([{ productName: '亚麻衬衫', retailPrice: 199 }])
  expect(catalogue(server.sandbox!.world).skus.filter(({ productCode }) => productCode === 'NEW1')).toMatchObject([
    { skuName: '亚麻衬衫 白 / M' },
    { skuName: '亚麻衬衫 黑 / M' },
  ])
})
