import { specs } from '../world/goods'
import { goodsProperties } from './dictionaries'

/** The category of services, which have no colours and sizes. */
const services = 6
/** The category of care products, which come in batches. */
const care = 5

const property = (
  itemSourceId: number,
  propertyCode: string,
  propertyName: string,
  controlType: number,
  dataSource = '',
) => ({ itemSourceId, propertyCode, propertyName, controlType, dataSource })
/** The properties of goods: 1 chosen from values, 3 a text, 4 a resource of the system, 5 a record of another kind, 6 yes or no. */
const properties = [
  ...goodsProperties.map(({ id, propertyName, controlType }) => property(id, `P${id}`, propertyName, controlType)),
  property(9511, 'Care', '洗涤方式', 4),
  property(9512, 'Imported', '是否进口', 6),
  property(9513, 'Standard', '执行标准', 3),
  property(9514, 'FirstArea', '首发商圈', 5, '/api/services/app/TradingAreaManagement/GetAll'),
]

export const resources = ['可机洗', '手洗', '干洗'].map((itemName, index) => ({ itemValue: index + 1, itemName }))

/** How goods of a category are managed: with unique codes, or in batches. */
export const featureOf = (categoryID: unknown) => ({
  id: Number(categoryID) * 10,
  categoryId: Number(categoryID),
  uniqueCodeMgt: false,
  lotMgt: Number(categoryID) === care,
})

export const propertiesOf = (categoryID: unknown) => (Number(categoryID) === services ? [] : properties)
export const specsOf = (categoryID: unknown) =>
  Number(categoryID) === services
    ? []
    : specs.map(({ id, specName, specCode }) => ({ itemSourceId: id, specName, specCode }))
