/** Additional properties of records: 1 chosen from values, 2 a day, 3 a text, 4 a record of another kind, 6 yes or no. */
interface Property {
  id: number
  propertyCode: string
  propertyName: string
  controlType: 1 | 2 | 3 | 4 | 6
  required: boolean
  dataSource: string
  propertyGroupId: number
  values?: string[]
}

const property = (
  id: number,
  propertyCode: string,
  propertyName: string,
  controlType: Property['controlType'],
  more: Partial<Property> = {},
): Property => ({
  id,
  propertyCode,
  propertyName,
  controlType,
  required: false,
  dataSource: '',
  propertyGroupId: 1,
  ...more,
})

/** 1 shops, 2 warehouses, 3 suppliers, 4 customers. */
const byType: Record<number, Property[]> = {
  1: [
    property(9101, 'ShopStyle', '门店形象', 1, { values: ['标准店', '旗舰店', '快闪店'] }),
    property(9102, 'TradingArea', '所属商圈', 4, { dataSource: '/api/services/app/TradingAreaManagement/GetAll' }),
    property(9103, 'LeaseEnd', '租约到期', 2),
    property(9104, 'HasWarehouse', '有无后仓', 6),
  ],
  2: [
    property(9201, 'Temperature', '温控等级', 1, { values: ['常温', '阴凉', '冷藏'] }),
    property(9202, 'Keeper', '仓管电话', 3),
  ],
  3: [
    property(9301, 'Certificate', '资质等级', 1, { required: true, values: ['A 级', 'B 级', 'C 级'] }),
    property(9302, 'IsExclusive', '独家供货', 6),
  ],
  4: [
    property(9401, 'Channel', '渠道类型', 1, { required: true, values: ['商场', '街边', '线上'] }),
    property(9402, 'SignedOn', '签约日期', 2, { propertyGroupId: 2 }),
  ],
}

export const propertiesOf = (type: unknown) =>
  (byType[Number(type)] ?? []).map(({ values: _values, ...shown }) => shown)

export function valuesOf(propertyId: unknown) {
  const values =
    Object.values(byType)
      .flat()
      .find(({ id }) => id === Number(propertyId))?.values ?? []
  return values.map((propertyValueName, index) => ({
    id: Number(propertyId) * 10 + index,
    propertyValueCode: `V${index + 1}`,
    propertyValueName,
  }))
}

/** Values for the required properties of the first records, so that these can be saved again. */
export const firstValuesOf = (type: unknown) =>
  (byType[Number(type)] ?? [])
    .filter(({ required }) => required)
    .map(({ id, propertyCode, propertyName }) => {
      const { propertyValueCode, propertyValueName } = valuesOf(id)[0]
      return { id, propertyId: id, propertyCode, propertyName, propertyValueCode, propertyValueName }
    })
