import type { Sku } from './goods'

/** What shops are equipped with and never sell: posters and their like (物料), furniture and lamps (道具). */
export interface Supply extends Sku {
  basProductPropertyRpcDtos: (Sku['basProductPropertyRpcDtos'][number] & {
    propertyId_PropertyCode: string
    propertyValueCode: string
  })[]
  /** The shops that have no place for this supply. */
  notFor: number[]
}

/** The categories of supplies, each the only one below its root. */
export const supplyCategories = [
  {
    id: 60,
    categoryCode: 'WL',
    categoryName: '物料',
    childNodes: [{ id: 61, categoryCode: 'WL01', categoryName: '店铺物料', childNodes: [] }],
  },
  {
    id: 70,
    categoryCode: 'DJ',
    categoryName: '道具',
    childNodes: [{ id: 71, categoryCode: 'DJ01', categoryName: '陈列道具', childNodes: [] }],
  },
]
const [materials, props] = [61, 71]

/** Code, name, and the values that can be chosen. */
const properties: [code: string, name: string, values: string[]][] = [
  ['SFBW', '是否标准物料', ['是', '否']],
  ['WLFL', '物料分类', ['海报', '橱窗', '立牌', '耗材']],
  ['BS', '版式', ['竖版', '横版']],
  ['GGMS', '规格描述', []],
  ['hmglwl', '画面管理物料', []],
  ['ZDSQSL', '最大申请数量', []],
  ['DJFL', '道具分类', ['模特', '灯具', '展架']],
]
const propertyId = (code: string) => 9601 + properties.findIndex(([own]) => own === code)

export const supplyPropertyTree = properties.map(([propertyCode, propertyName]) => {
  const id = propertyId(propertyCode)
  return { id: id + 100, propertyCode, propertyName, childNodes: [{ id, propertyCode, propertyName, childNodes: [] }] }
})
export const supplyPropertyValues = (id: unknown) =>
  (properties[Number(id) - 9601]?.[2] ?? []).map((propertyValueName, index) => ({
    id: Number(id) * 10 + index,
    propertyId: Number(id),
    propertyValueName,
    propertyValueCode: String(index + 1),
  }))

type Values = Partial<Record<'SFBW' | 'WLFL' | 'BS' | 'GGMS' | 'hmglwl' | 'ZDSQSL' | 'DJFL', string>>
const poster: Values = { SFBW: '是', WLFL: '海报', BS: '竖版', hmglwl: '1' }
const [window, stand, use] = ['橱窗', '立牌', '耗材'].map((WLFL): Values => ({ SFBW: '是', WLFL }))
const articles: [name: string, unitName: string, price: number, values: Values, notFor?: number[]][] = [
  ['主题海报', '张', 12, { ...poster, GGMS: '60×90 cm' }],
  ['新品海报', '张', 18, { ...poster, GGMS: '80×120 cm' }],
  ['橱窗贴', '张', 35, { ...window, BS: '横版', hmglwl: '1', GGMS: '120×80 cm' }],
  ['吊旗', '面', 6.5, { ...window, GGMS: '30×45 cm' }],
  ['促销立牌', '个', 48, { ...stand, GGMS: '高 160 cm', ZDSQSL: '2' }],
  ['价格签', '包', 9.9, { ...use, GGMS: '100 张' }],
  ['购物纸袋', '包', 25, { ...use, GGMS: '50 只' }],
  ['户外道旗', '面', 88, { ...stand, GGMS: '高 3 m' }, [11]],
  ['定制灯箱片', '张', 160, { SFBW: '否', WLFL: '橱窗', BS: '横版', GGMS: '按图定制' }],
  ['异形立牌', '个', 120, { SFBW: '否', WLFL: '立牌', GGMS: '按图定制' }],
  ['半身模特', '个', 260, { DJFL: '模特', GGMS: '布面' }],
  ['全身模特', '个', 680, { DJFL: '模特', GGMS: '玻璃钢' }],
  ['轨道射灯', '只', 75.5, { DJFL: '灯具', GGMS: '暖白 20 W' }],
  ['落地灯', '只', 320, { DJFL: '灯具', GGMS: '高 150 cm' }],
  ['展示台', '张', 450, { DJFL: '展架', GGMS: '90×45 cm' }],
  ['中岛架', '组', 980, { DJFL: '展架', GGMS: '双层' }],
  ['试衣凳', '张', 135, { DJFL: '展架', GGMS: '布面' }, [12]],
  // What shops use up each month.
  ['上衣衣架', '箱', 96, { ...use, GGMS: '100 只' }],
  ['裤架', '箱', 88, { ...use, GGMS: '100 只' }],
  ['儿童衣架', '箱', 78, { ...use, GGMS: '100 只' }],
  ['尺码夹', '包', 12, { ...use, GGMS: '200 只' }],
  ['防盗扣', '包', 45, { ...use, GGMS: '100 只' }],
  ['收银纸', '箱', 65, { ...use, GGMS: '80×80 mm，50 卷' }],
  ['标签纸', '卷', 18, { ...use, GGMS: '40×60 mm' }],
  ['碳带', '卷', 22, { ...use, GGMS: '60 mm×300 m' }],
  ['小号纸袋', '包', 19, { ...use, GGMS: '50 只' }],
  ['礼品盒', '个', 8.5, { ...use, GGMS: '30×20×10 cm' }],
  ['防尘袋', '包', 36, { ...use, GGMS: '100 只' }],
  ['快递袋', '包', 28, { ...use, GGMS: '100 只' }],
  ['封箱胶带', '筒', 26, { ...use, GGMS: '6 卷' }],
  ['挂烫机除垢剂', '瓶', 15, { ...use, GGMS: '500 ml' }],
]

const codeOf = (code: string, value: string) => {
  const place = properties.find(([own]) => own === code)![2].indexOf(value)
  return place < 0 ? value : String(place + 1)
}

export const supplies: Supply[] = articles.map(([productName, unitName, retailPrice, values, notFor = []], index) => {
  const isProp = 'DJFL' in values
  const productCode = `${isProp ? 'DJ' : 'WL'}${String(index + 1).padStart(3, '0')}`
  return {
    skuId: 30_001 + index,
    skuCode: productCode,
    skuName: productName,
    barcode: productCode,
    barcode1: `QM${30_001 + index}`,
    productId: 3001 + index,
    productCode,
    productName,
    specName: values.GGMS!,
    colorName: '',
    sizeName: '',
    specValues: [],
    unitId: 1,
    unitName,
    brandId: 1,
    brandName: '',
    categoryId: isProp ? props : materials,
    categoryName: isProp ? '陈列道具' : '店铺物料',
    retailPrice,
    ouIds: [3, 31, 32, 33],
    uniqueMgt: false,
    lotMgt: false,
    validityMgt: false,
    validDays: 0,
    isCombine: false,
    serviceProductEnabled: false,
    supplierId: 601,
    supplierName: '华美制衣',
    status: 1,
    saleDate: '',
    ouSaleDate: '',
    notFor,
    basProductPropertyRpcDtos: Object.entries(values).map(([code, value]) => ({
      propertyId: propertyId(code),
      propertyId_PropertyCode: code,
      propertyId_PropertyName: properties.find(([own]) => own === code)![1],
      propertyValueName: value,
      propertyValueCode: codeOf(code, value),
    })),
  }
})

/** Motifs that materials are printed with: for which form and class, and how many a shop may have. */
export const screens = [
  { id: 41, screenName: '新年焕新', formatTypeId: 1, materialClass: '1', maxReqQty: 4 },
  { id: 42, screenName: '冬季羽绒', formatTypeId: 1, materialClass: '1', maxReqQty: 6 },
  { id: 43, screenName: '会员日', formatTypeId: 1, materialClass: '1', maxReqQty: 0 },
  { id: 44, screenName: '春季新品', formatTypeId: 2, materialClass: '2', maxReqQty: 2 },
  { id: 45, screenName: '换季特惠', formatTypeId: 2, materialClass: '2', maxReqQty: 0 },
]

/** How many pieces of a material a shop may have altogether. Other materials have no limit. */
const allowed: Record<number, number> = { 30_001: 5, 30_003: 8, 30_006: 20 }
export const materialLimit = (_shopId: unknown, skuId: number): number | undefined => allowed[skuId]
