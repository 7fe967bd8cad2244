import type { World } from './index'
import { initialNameOf } from './suppliers'

/** What goods have of one specification. */
export interface SpecValue {
  specId: number
  specValueId: number
  specValueCode: string
  specValueName: string
}

/** One kind of goods in one colour and size, as the back end answers a scan. */
export interface Sku {
  skuId: number
  skuCode: string
  skuName: string
  barcode: string
  /** A second barcode, such as the maker's own. */
  barcode1: string
  productId: number
  productCode: string
  productName: string
  specName: string
  colorName: string
  sizeName: string
  specValues: SpecValue[]
  unitId: number
  unitName: string
  brandId: number
  brandName: string
  categoryId: number
  categoryName: string
  retailPrice: number
  /** The organisations that sell the SKU. */
  ouIds: number[]
  /** Whether each piece has a unique code. */
  uniqueMgt: boolean
  /** Whether the goods come in batches. */
  lotMgt: boolean
  /** Whether the batches expire, after `validDays` days. */
  validityMgt: boolean
  validDays: number
  isCombine: boolean
  serviceProductEnabled: boolean
  supplierId: number
  supplierName: string
  basProductPropertyRpcDtos: { propertyId: number; propertyId_PropertyName: string; propertyValueName: string }[]
  /** 1 on sale, 0 no longer. */
  status: number
  /**
   * The day from which the SKU is sold, everywhere and in the organisation. The years 1 and 3000 mean that the day
   * isn't known yet.
   */
  saleDate: string
  ouSaleDate: string
  /** The time of the last change, if there was one. */
  modifiedTime?: string
  /** The SKU's other prices, codes and remarks, if its goods have been saved. */
  saved?: Record<string, unknown>
}

/** The wholesale price: half of the retail price, unless the record says otherwise. */
export const wholePriceOf = ({ saved, retailPrice }: Pick<Sku, 'saved' | 'retailPrice'>) =>
  Number(saved?.wholePrice ?? Math.round(retailPrice * 50) / 100)

export interface UniqueCode {
  skuId: number
  productUniqueCode: string
  stockId: number
  /** 2 is in stock. */
  inventoryStatus: number
}

export interface Batch {
  skuId: number
  batchNo: string
  stockId: number
  productionDate: string
  expirationDate: string
  inDate: string
  validDays: number
  status: number
}

export const brands = [
  { id: 1, brandCode: 'QH', brandName: '青禾' },
  { id: 2, brandCode: 'YM', brandName: '云麦' },
  { id: 3, brandCode: 'BX', brandName: '北巷' },
]

export const categories = [
  { id: 1, categoryCode: 'TOP', categoryName: '上衣', categoryParentid: 0 },
  { id: 2, categoryCode: 'PANTS', categoryName: '裤装', categoryParentid: 0 },
  { id: 3, categoryCode: 'COAT', categoryName: '外套', categoryParentid: 0 },
  { id: 4, categoryCode: 'ACC', categoryName: '配饰', categoryParentid: 0 },
  { id: 5, categoryCode: 'CARE', categoryName: '洗护', categoryParentid: 0 },
  { id: 6, categoryCode: 'SERVICE', categoryName: '服务', categoryParentid: 0 },
  { id: 7, categoryCode: 'DRINK', categoryName: '饮品', categoryParentid: 0 },
  { id: 8, categoryCode: 'CAKE', categoryName: '点心', categoryParentid: 0 },
  { id: 9, categoryCode: 'HOME', categoryName: '家居服', categoryParentid: 0 },
]

/** Whether goods have just arrived, so that no shop has sold any yet. */
export const isNew = ({ categoryId }: Pick<Sku, 'categoryId'>) => categoryId === 9

/** The suppliers of articles that name none, in turn. */
const makers = [601, 602, 603]
const letters = ['M', 'L', 'XL']
const waists = ['28', '30', '32']
const oneSize = ['均码']

type Kind = 'unique' | 'batch' | 'combined' | 'service' | 'ended'
/** Name, category, brand, price, colours, sizes, what is special about it, and its supplier. */
type Article = [
  name: string,
  category: number,
  brand: number,
  price: number,
  colours: string[],
  sizes: string[],
  kind?: Kind,
  supplierId?: number,
]

const articles: Article[] = [
  ['纯棉圆领上衣', 1, 1, 129, ['白', '黑', '雾蓝'], letters],
  ['宽松牛仔长裤', 2, 3, 199, ['深蓝', '浅蓝'], waists],
  ['轻薄羽绒马甲', 3, 2, 359, ['黑', '米白'], letters],
  ['针织开衫', 1, 1, 259, ['燕麦', '藏青'], letters],
  ['直筒西裤', 2, 2, 229, ['黑', '灰'], waists],
  ['亚麻衬衫', 1, 1, 189, ['白', '浅绿'], letters],
  ['连帽卫衣', 1, 3, 219, ['灰', '酒红'], letters],
  ['修身 T 恤', 1, 3, 79.9, ['白', '黑'], letters],
  ['条纹海魂衫', 1, 1, 139, ['蓝白'], letters],
  ['法兰绒格子衬衫', 1, 3, 199, ['红格', '绿格'], letters],
  ['羊毛混纺大衣', 3, 2, 1299, ['驼色', '黑'], letters, 'unique'],
  ['真皮机车夹克', 3, 3, 1899, ['黑'], letters, 'unique'],
  ['防风冲锋衣', 3, 3, 699, ['橙', '藏青'], letters],
  ['短款风衣', 3, 2, 569, ['卡其'], letters],
  ['束脚运动裤', 2, 3, 159, ['黑', '灰'], letters],
  ['百褶半身裙', 2, 1, 179, ['墨绿', '黑'], letters],
  ['灯芯绒阔腿裤', 2, 1, 209, ['棕'], waists],
  ['羊毛围巾', 4, 2, 159, ['灰格', '红格'], oneSize],
  ['棒球帽', 4, 3, 89, ['黑', '白'], oneSize],
  ['帆布购物袋', 4, 1, 39, ['本白'], oneSize],
  ['牛皮腰带', 4, 2, 169, ['黑', '棕'], oneSize],
  ['棉袜三双装', 4, 1, 29.9, ['混色'], oneSize],
  ['足银耳钉', 4, 2, 499, ['银'], oneSize, 'unique'],
  ['羊绒护理液', 5, 1, 49.9, ['500 ml'], oneSize, 'batch'],
  ['防水喷雾', 5, 3, 69, ['200 ml'], oneSize, 'batch'],
  ['护手霜礼盒', 5, 2, 99, ['三支装'], oneSize, 'batch'],
  ['春日穿搭套装', 1, 1, 299, ['白 + 深蓝'], letters, 'combined'],
  ['改裤脚', 6, 1, 20, ['次'], oneSize, 'service'],
  ['旧款格纹马甲', 3, 3, 99, ['灰'], oneSize, 'ended'],
  ['美式咖啡', 7, 1, 18, ['热', '冰'], oneSize],
  ['桂花拿铁', 7, 1, 26, ['热', '冰'], oneSize],
  ['鲜榨橙汁', 7, 1, 22, ['大杯'], oneSize],
  ['茉莉花茶', 7, 1, 16, ['热', '冰'], oneSize],
  ['栗子蛋糕', 8, 1, 28, ['切块'], oneSize],
  // With these, a season's bill has more lines than fit on one page.
  ['纯棉睡衣套装', 9, 1, 169, ['白', '雾蓝', '灰'], letters],
  ['法兰绒睡袍', 9, 2, 239, ['灰', '酒红'], letters],
  ['莫代尔背心', 9, 1, 59, ['白', '黑'], letters],
  ['棉麻家居裤', 9, 3, 99, ['灰', '藏青'], letters],
  ['珊瑚绒居家外套', 9, 2, 199, ['米白', '驼色'], letters],
  ['缎面吊带睡裙', 9, 2, 189, ['黑', '酒红'], letters],
  ['短袖睡裙', 9, 1, 109, ['白', '雾蓝'], letters],
  ['厚底居家拖鞋', 9, 3, 49, ['灰', '米白'], letters],
  ['保暖打底裤', 9, 1, 79, ['黑', '灰'], letters],
  ['针织盖毯', 9, 2, 159, ['燕麦', '灰格'], oneSize],
]

export const specs = [
  { id: 1, specName: '颜色', specCode: 'Color' },
  { id: 2, specName: '尺码', specCode: 'Size' },
]

/** All colours and sizes that goods come in. */
export const specValues: SpecValue[] = [
  articles.flatMap(([, , , , colours]) => colours),
  articles.flatMap(([, , , , , sizes]) => sizes),
].flatMap((names, index) =>
  [...new Set(names)].map((specValueName, at) => ({
    specId: index + 1,
    specValueId: index * 500 + at + 1,
    specValueName,
    specValueCode: index ? (specValueName === oneSize[0] ? 'F' : specValueName) : `C${String(at + 1).padStart(2, '0')}`,
  })),
)
const valueOf = (specId: number, name: string) =>
  specValues.find((value) => value.specId === specId && value.specValueName === name)!

/** The labels of the demo shop: 13 digits, counted up, the last one checks the others. */
function barcode(number: number) {
  const digits = String(number).padStart(3, '0')
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 1 : 3), 0)
  return `690123450${digits}${(100 - sum) % 10}`
}

/** The system parameters that say how a code longer than a barcode is read, with values that fit these goods. */
export const codeRules = {
  Sys0025: '1',
  Sys0026: '1',
  /** A unique code is the barcode and six digits more. */
  Sys0027: '19',
  Sys0028: '6',
  Sys0082: '0',
  /** A batch code is the barcode and the batch's day. */
  Sys_batchmanagement: '1',
  Sys0035: '8',
  Sys0036: '21',
}

function makeGoods() {
  const skus: Sku[] = []
  const uniqueCodes: UniqueCode[] = []
  const batches: Batch[] = []

  articles.forEach(([productName, categoryId, brandId, retailPrice, colours, sizes, kind, maker], index) => {
    const productId = 1001 + index
    const productCode = `${brands[brandId - 1].brandCode}${productId}`
    const supplierId = maker ?? makers[index % makers.length]
    for (const colorName of colours) {
      for (const sizeName of sizes) {
        const number = skus.length + 1
        const specName = sizes === oneSize ? colorName : `${colorName} / ${sizeName}`
        const skuSpecValues = [valueOf(1, colorName), valueOf(2, sizeName)]
        const sku: Sku = {
          skuId: 10_000 + number,
          skuCode: productCode + skuSpecValues.map(({ specValueCode }) => specValueCode).join(''),
          skuName: `${productName} ${specName}`,
          barcode: barcode(number),
          barcode1: `QM${10_000 + number}`,
          productId,
          productCode,
          productName,
          specName,
          colorName,
          sizeName,
          specValues: skuSpecValues,
          unitId: kind === 'service' ? 2 : 1,
          unitName: kind === 'service' ? '次' : '件',
          brandId,
          brandName: brands[brandId - 1].brandName,
          categoryId,
          categoryName: categories[categoryId - 1].categoryName,
          retailPrice,
          ouIds: [3, 31, 32, 33],
          uniqueMgt: kind === 'unique',
          lotMgt: kind === 'batch',
          validityMgt: kind === 'batch',
          validDays: kind === 'batch' ? 730 : 0,
          isCombine: kind === 'combined',
          serviceProductEnabled: kind === 'service',
          supplierId,
          supplierName: initialNameOf(supplierId),
          basProductPropertyRpcDtos: [
            {
              propertyId: 1,
              propertyId_PropertyName: '季节',
              propertyValueName: ['春季', '夏季', '秋季', '冬季'][index % 4],
            },
          ],
          status: kind === 'ended' ? 0 : 1,
          saleDate: categoryId === 4 ? '0001-01-01T00:00:00Z' : '2027-03-01T00:00:00Z',
          ouSaleDate: '3000-12-31T00:00:00Z',
        }
        skus.push(sku)
        if (sku.uniqueMgt) {
          for (let piece = 1; piece <= 8; piece++) {
            const productUniqueCode = sku.barcode + String(piece).padStart(6, '0')
            uniqueCodes.push({ skuId: sku.skuId, productUniqueCode, stockId: 20 + (piece % 4), inventoryStatus: 2 })
          }
        }
        if (sku.lotMgt) {
          for (const [at, day] of ['2026-03-15', '2026-09-01'].entries()) {
            const expires = new Date(Date.parse(day) + sku.validDays * 86_400_000)
            for (const stockId of [20, 21, 22, 23]) {
              batches.push({
                skuId: sku.skuId,
                batchNo: day.replaceAll('-', ''),
                stockId,
                validDays: sku.validDays,
                status: 1,
                productionDate: `${day}T00:00:00.000Z`,
                expirationDate: expires.toISOString(),
                inDate: `2026-1${at}-08T02:00:00.000Z`,
              })
            }
          }
        }
      }
    }
  })
  return { skus, uniqueCodes, batches }
}

/** The goods that the demo retailer sells on the first day. */
export const goods = (world: Pick<World, 'keep'>) => world.keep('goods', makeGoods)
