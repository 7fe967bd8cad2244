import './base'
import 'vant/es/style/animation.css'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/image/index.css'
import 'vant/es/swipe/index.css'
import 'vant/es/image-preview/index.css'

export { ImagePreview as default } from 'vant/es/image-preview'
