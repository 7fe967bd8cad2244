import './base'
import 'vant/es/calendar/index.css'

export { Calendar as default } from 'vant/es/calendar'
