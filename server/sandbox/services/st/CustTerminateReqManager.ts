export { terminations as default } from '../../storeTerminal/applications'
