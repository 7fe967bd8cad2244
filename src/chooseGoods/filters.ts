import { call, type Translate } from '@/api'
import { till } from '@/pos/sale'
import { foodClasses, loadCounterFoodInfo } from '@/pos/stock'
import type { Narrowed } from './goodsQuery'

/**
 * One way to narrow the list of goods, with its choices. The first choice stands for all goods or, among packages, for all
 * packages. The menu has no such choice.
 */
export interface FilterTab {
  value: 'category' | 'brand' | 'property' | 'package' | 'menu'
  text: string
  filters: { text: string; narrowed: Narrowed }[]
}

export interface Category {
  id: number
  categoryName: string
  childNodes?: Category[] | null
}
/** A category stands for all below it. */
export const categoryIds = ({ id, childNodes }: Category): number[] => [id, ...(childNodes ?? []).flatMap(categoryIds)]

interface CounterProperty {
  propertyName?: string
  items?: { propertyId: number; propertyValueCode: string; propertyValueName: string }[]
}

/** The shop's categories and brands, and the property by which this counter sorts its goods. */
export async function loadFilters(t: Translate): Promise<FilterTab[]> {
  const { ouId, shopId, counterId } = till()
  const [tree, brands, property] = await Promise.all([
    call.get<Category[] | null>('basicPort', 'CategoryManagement/GetCategoryTree', { status: '1' }, { unwrap: 'body' }),
    call.get<{ brandId: number; brandName: string }[] | null>('basicPort', 'SdShopBrand/GetAlls', { shopId, ouId }),
    call.get<CounterProperty | null>('basicPort', 'SdCounter/GetPosCustomPropertyValues', { CounterId: counterId }),
    loadCounterFoodInfo(),
  ])
  const tab = (
    value: FilterTab['value'],
    text: string,
    filters: FilterTab['filters'],
    narrowed: Narrowed = {},
  ): FilterTab => ({ value, text, filters: [{ text: t('all', '全部'), narrowed }, ...filters] })
  const values = property?.items ?? []
  const classes = foodClasses()
  return [
    tab(
      'category',
      t('classification', '分类'),
      (tree?.[0]?.childNodes ?? []).map((category) => ({
        text: category.categoryName,
        narrowed: { itemID: categoryIds(category) },
      })),
    ),
    tab(
      'brand',
      t('brand', '品牌'),
      (brands ?? []).map(({ brandId, brandName }) => ({ text: brandName, narrowed: { brandID: brandId } })),
    ),
    ...(values.length
      ? [
          tab(
            'property',
            property?.propertyName?.slice(0, 4) ?? '',
            values.map(({ propertyId, propertyValueCode, propertyValueName }) => ({
              text: propertyValueName,
              narrowed: { propertyId, propertyValueCodeLst: [propertyValueCode] },
            })),
          ),
        ]
      : []),
    tab('package', t('packageGoods', '套餐'), [], { isPackage: true }),
    ...(classes.length
      ? [
          {
            value: 'menu' as const,
            text: t('menuClasses', '菜单'),
            filters: classes.map(({ id, className }) => ({ text: className, narrowed: { menuClass: id } })),
          },
        ]
      : []),
  ]
}
