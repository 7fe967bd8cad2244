import './base'
import 'vant/es/swipe/index.css'
import 'vant/es/tabs/index.css'
import 'vant/es/tab/index.css'
import 'vant/es/cascader/index.css'

export { Cascader as default } from 'vant/es/cascader'
