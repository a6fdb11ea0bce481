import { testPictures } from "./street-pictures";

testPictures("desktop", [0, "close"], [2, "wide"]);
