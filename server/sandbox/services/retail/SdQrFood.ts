import { service, type Fields } from '../../service'
import { pictureOf } from '../../world/goodsPictures'
import { counterFood, menuClass } from '../../till/foodMenu'
import { optionsOf } from '../../till/goodsOptions'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetOneProductProperty: ({ input }) => optionsOf(input.ProductId),
  GetBatchOneProductProperty: ({ input }) =>
    (input.productIds as number[]).flatMap((productId) => optionsOf(productId)),
  GetCounterFoodInfo: ({ input }: { input: Fields }) => counterFood(Number(input.counterId)),
  GetConfigClassProductListId: ({ input }) =>
    menuClass(Number(input.FoodConfigClassId)).map((productId) => ({ productId, productPic: '' })),
  GetPosConfigClassProductIdAndPic: ({ input }) =>
    (input.productIds as number[]).map((productId) => ({ productId, pictureUrl: pictureOf(productId) })),
})
