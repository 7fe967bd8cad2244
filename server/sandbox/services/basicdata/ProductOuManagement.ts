import { tableOf } from '../../masterData/savedGoods'
import { service } from '../../service'

export default service(['APP-BasicData'], {
  GetProductOuList: ({ input, world }) =>
    tableOf(world, input.productID, 'productOu_ChildTable') ?? [
      {
        id: Number(input.productID) * 10,
        ouId: world.group.ouId,
        ouId_OuName: world.group.ouName,
        status: 1,
        statusTValue: '启用',
        isUse: true,
        productId: Number(input.productID),
        saleModeId: 0,
        supplierDropShippingEnabled: false,
        remark: '',
        supplierName: '',
      },
    ],
})
