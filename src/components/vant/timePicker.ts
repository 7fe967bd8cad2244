import './base'
import 'vant/es/picker/index.css'

export { TimePicker as default } from 'vant/es/time-picker'
