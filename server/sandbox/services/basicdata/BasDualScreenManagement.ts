import { service } from '../../service'
import { chainMedia, shopMedia } from '../../till/screenMedia'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetDefaultPictureSettings: () => ({ basDualScreenPictureVideoDtos: chainMedia }),
  GetPosDualScrpv: () => shopMedia,
})
