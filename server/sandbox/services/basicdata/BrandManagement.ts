import { fitting, like } from '../../engine/list'
import { paged, service, type Method } from '../../service'
import { brands } from '../../world/goods'

const choices: Method = ({ input }) => paged(fitting(brands, input, { searchKey: like('brandCode', 'brandName') }), input)

export default service({
  /** Those that may be chosen for an organisation and a shop. */
  GetAllForSelectPost: choices,
  GetAllForSelect: choices,
  GetListByCondition: ({ input }) =>
    paged(fitting(brands, input, { brandCode: like('brandCode'), brandName: like('brandName'), searchKey: like('brandCode', 'brandName') }), input),
})
