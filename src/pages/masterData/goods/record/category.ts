import { call, rowsFrom, showError } from '@/api'
import { toast } from '@/platform'
import { picturesOf } from './pictures'
import { spreadGoodsProperties, type GoodsProperty } from './properties'
import type { Goods } from './record'
import type { Spec } from './skus'

interface Item {
  itemSourceId: number
  propertyName?: string
  specName?: string
  propertyCode?: string
  controlType?: number
  dataSource?: string
}

/**
 * Loads the rules of a category for new goods: whether their pieces have codes or batches, their properties and their
 * specifications.
 */
async function askCategory(
  categoryID: number,
  { productPicture_ChildTable: pictures }: Goods,
): Promise<Partial<Goods>> {
  const feature = await call.get<{ id: number; uniqueCodeMgt: boolean; lotMgt: boolean } | null>(
    'basicPort',
    'CategoryFeatureManagement/GetCategoryFeature',
    { categoryID },
  )
  const items = async (ItemType: number) =>
    rowsFrom<Item>(
      await call.get('basicPort', 'CategoryFeatureItemManagement/GetAllItem', {
        categoryID,
        ItemType,
        CategoryFeatureId: feature?.id,
        filterDuplicates: true,
      }),
    )
  const [properties, specs] = await Promise.all([items(1), items(2)])
  const productProperty_ChildTable = properties.map((item): GoodsProperty => ({
    propertyId: item.itemSourceId,
    propertyCode: item.propertyCode ?? '',
    propertyName: item.propertyName ?? '',
    propertyId_PropertyName: item.propertyName,
    propertyValueCode: '',
    propertyValueName: '',
    controlType: Number(item.controlType),
    dataSource: item.dataSource,
  }))
  const productSpec_ChildTable = specs.map(({ itemSourceId, specName, propertyName }): Spec => ({
    specId: itemSourceId,
    itemSourceId,
    specName: specName ?? propertyName ?? '',
    basSpecgroupId: 0,
    productSpecValue_GrandTable: [],
  }))
  return {
    uniqueMgt: !!feature?.uniqueCodeMgt,
    lotMgt: !!feature?.lotMgt,
    productProperty_ChildTable,
    ...(await spreadGoodsProperties(productProperty_ChildTable)),
    productSpec_ChildTable,
    productPicture_ChildTable: picturesOf(productSpec_ChildTable, pictures, 0),
  }
}

/** Chooses a category. If its rules can't be loaded, it isn't chosen. */
export async function chooseCategory(
  { key, name }: { key: string | number; name: string },
  goods: Goods,
): Promise<Partial<Goods>> {
  // The root means "all goods", so it isn't a category that goods can have.
  if (!Number(key)) {
    toast('请选择具体的类目')
    return {}
  }
  try {
    return { categoryId: Number(key), categoryName: name, ...(await askCategory(Number(key), goods)) }
  } catch (error) {
    showError(error)
    return {}
  }
}
