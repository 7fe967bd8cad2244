import './base'
import 'vant/es/number-keyboard/index.css'

export { NumberKeyboard as default } from 'vant/es/number-keyboard'
