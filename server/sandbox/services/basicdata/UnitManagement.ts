import { service } from '../../service'

export default service({ GetUnitDropDownList: () => [{ id: 1, unitName: '件' }] })
