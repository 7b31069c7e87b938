/** Entry of the client in the stand-in window: the host process as it is, and the ways to reach it from outside. */
import './control'
import '../../background/main'
