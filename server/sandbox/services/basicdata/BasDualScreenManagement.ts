import { service } from '../../service'
import { chainMedia, shopMedia } from '../../till/screenMedia'

export default service({
  GetDefaultPictureSettings: () => ({ basDualScreenPictureVideoDtos: chainMedia }),
  GetPosDualScrpv: () => shopMedia,
})
