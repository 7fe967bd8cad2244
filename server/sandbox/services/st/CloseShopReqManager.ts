export { closings as default } from '../../storeTerminal/applications'
