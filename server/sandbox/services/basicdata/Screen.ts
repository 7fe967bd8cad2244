import { fitting, like, pageOf } from '../../engine/list'
import { service } from '../../service'
import { screens } from '../../world/shopEquipment'

export default service(['APP-StoreTerminal'], {
  GetScreensForSelect({ input }) {
    const forms = [input.formatTypeIds ?? []].flat().map(Number).filter(Boolean)
    const matchingScreens = screens.filter(
      ({ formatTypeId, materialClass }) =>
        (!forms.length || forms.includes(formatTypeId)) &&
        (!input.propertyValueCode || materialClass === String(input.propertyValueCode)),
    )
    return pageOf(fitting(matchingScreens, input, { searchKey: like('screenName') }), input, (screen) => screen)
  },
})
