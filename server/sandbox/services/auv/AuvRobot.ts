import { robots } from '../../rooms/robots'
import { service } from '../../service'

export default service({ GetCabinDoorTypeList: ({ input, world }) => robots(world).filter(({ ouId }) => ouId === Number(input.ouId)).map(({ doorNum }) => ({ doorNum })) })
