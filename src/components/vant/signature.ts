import './base'
import 'vant/es/button/index.css'
import 'vant/es/signature/index.css'

export { Signature as default } from 'vant/es/signature'
